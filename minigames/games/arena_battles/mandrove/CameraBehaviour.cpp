#include "minigames/games/arena_battles/mandrove/CameraBehaviour.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/games/arena_battles/mandrove/MandroveEnter.h"
#include "minigames/kits/small/Glommet.h"

DESCRIBE(Mandrove::CameraBehaviour, engine::Component) {
    FIELDS(mCamera, mFieldSpeed, mMinFieldVal, mMaxFieldVal, mCount2FieldList)
    STATE(mFieldSpeed2, mFollowRobot, mOldFollowVec, mCurFollowVec, mTargetFollowVec, mCurFieldVal, mTargetFieldVal)
    STATICS(Instance)
    METHODS(SetFollow, CancelFollow, SetTargetField, SetOffVector, GetScreenPoint)
    ORDER(-10)  // before the leaders' tags
}
DESCRIBE(Mandrove::MapBehaviour, engine::Component) { FIELDS(mMapGround, mWallList, mTextures, mGroundColors, mColors) }
DESCRIBE(Mandrove::ClickScript, engine::Component) {}

namespace Mandrove {

void CameraBehaviour::Awake() {
    WithInstance::Awake();
    for (int i = 0; i + 1 < mCount2FieldList.count(); i += 2) mCount2FieldMap[mCount2FieldList[i]] = mCount2FieldList[i + 1];
    if (mCamera) mCurFieldVal = mCamera->fieldOfView;
}

void CameraBehaviour::SetFollow(Ref<RobotBehaviour> robot) {
    mFollowRobot = robot;
    mOldFollowVec = mCurFollowVec = mTargetFollowVec = mCamera->transform->position() - robot->transform->position();
    mTargetFieldVal = -1;
    mCamera->fieldOfView = mCurFieldVal = float(mMinFieldVal);
}

void CameraBehaviour::SetTargetField(int value) {
    if (value != mTargetFieldVal) mTargetFieldVal = MathUtil::Clamp(value, mMinFieldVal, mMaxFieldVal);
}

void CameraBehaviour::SetOffVector() {
    constexpr float smallRing = 1.2f;
    const float radius = mFollowRobot->GetRadius();
    mTargetFollowVec = mOldFollowVec;
    if (radius > smallRing) mTargetFollowVec += mOldFollowVec.normalized() * (2 * radius - smallRing);
}

void CameraBehaviour::ChooseField() {
    constexpr int jump = 5, haste = 3;
    const int count = mFollowRobot->mAllyList.count();
    if (auto found = mCount2FieldMap.find(count); found != mCount2FieldMap.end()) SetTargetField(found->second);
    else if (count <= _count + jump) mFieldSpeed2 = mFieldSpeed;
    else {
        mFieldSpeed2 = count * mFieldSpeed * haste;
        for (auto& [least, field] : mCount2FieldMap)
            if (least < count && mTargetFieldVal < field) SetTargetField(field);
    }
    _count = count;
}

void CameraBehaviour::LateUpdate() {
    if (mFollowRobot) {
        mCamera->transform->position(mFollowRobot->transform->position() + mCurFollowVec);
        SetOffVector();
        ChooseField();
    }
    if (mTargetFieldVal > 0) {
        mCurFieldVal = MoveTowards(mCurFieldVal, float(mTargetFieldVal), Time::frameTime() * float(mFieldSpeed));
        if (mCurFieldVal == float(mTargetFieldVal)) mTargetFieldVal = -1;
        mCamera->fieldOfView = mCurFieldVal;
    }
    mCurFollowVec = Vector3::MoveTowards(mCurFollowVec, mTargetFollowVec, Time::frameTime() * float(mFieldSpeed2));
}

Vector2 CameraBehaviour::GetScreenPoint(Vector3 place) const { return kits::GlommetScreen::WorldToScreenPosition(place, mCamera); }

Vector2 CameraBehaviour::PointTowards(Vector3 place) const {
    const bool behind = mCamera->WorldToScreenPoint(place).z < 0;
    return GetScreenPoint(place) + (behind ? Vector2(float(Screen::width), float(Screen::height)) : Vector2());
}

void MapBehaviour::Start() {
    const int look = LevelMgr::Instance()->GetLevelInfo()->m_map - 1;
    auto ground = mMapGround->GetComponent<Renderer>()->material();
    ground->mainTexture(mTextures[look]);
    ground->color(mGroundColors[look]);
    PropertyBlock tint;
    for (auto name : {"_MainColor", "_Color"}) tint.SetColor(name, mColors[look]);  // the second is what a plain wall shows
    for (auto& wall : mWallList) wall->GetComponent<Renderer>()->SetPropertyBlock(tint);
}

void ClickScript::Update() {
    if (Input::ButtonDown()) LogInfo("click");
}

}
