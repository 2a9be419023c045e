#include "minigames/kits/small/NumberedDoor.h"

DESCRIBE(kits::EnumDoorType) { VALUES(kAdd, kReduce, kMultiply, kDivision) }
DESCRIBE(kits::DoorBall, engine::Component) {
    FIELDS(meshRenderer)
    STATE(doorList)
    METHODS(IsContainDoor, AddFunctionDoor, AddParentDoor)
}
DESCRIBE(kits::NumberedDoor, engine::Component) {
    FIELDS(doorType, functionNum, m_targetScale, tweenScaleTime)
    STATE(m_reduceNum)
}

namespace kits {

void NumberedDoor::Start() {
    m_initScale = Label()->localScale();
    m_reduceNum = functionNum;
}

std::string NumberedDoor::Number() const {
    switch (doorType) {
    case EnumDoorType::kReduce: return Format("-{}", m_reduceNum);
    case EnumDoorType::kMultiply: return Format("X{}", functionNum);
    case EnumDoorType::kDivision: return Format("÷{}", functionNum);
    default: return "";
    }
}

void NumberedDoor::PopLabel() {
    m_tween.Kill();
    auto label = Label();
    label->localScale(m_initScale);
    m_tween = Tweens::Sequence()
                  .Append(Tweens::ScaleTo(label, m_initScale * m_targetScale, tweenScaleTime))
                  .Append(Tweens::ScaleTo(label, m_initScale, tweenScaleTime));
}

}
