/*
 * Replaces the standing level by the one that a table row names. Build removes the old one,
 * BornLevel waits for the frame's end and gets the template from m_prefabDic or through LoadLevel,
 * and Place sets it up and calls OnBorn.
 */
#include "minigames/kits/small/BallLevels.h"
#include "engine/data/text.h"

DESCRIBE(kits::BallLevelItem, starter::StaticItem) { FIELDS(m_initBall, m_requiredBall, m_levelPrefab) }
DESCRIBE(kits::BallLevels, engine::Component) {
    FIELDS(levelTextAsset, doorTxtFontSize)
    STATE(m_levelObj, curLevelTargetNum, initBallNum)
}

namespace kits {

void BallLevels::Build(const BallLevelItem& row) {
    if (std::exchange(building_, true)) return;
    curLevelTargetNum = row.RequiredBall();
    initBallNum = row.InitBall();
    Destroy(std::exchange(m_levelObj, nullptr));
    StartRoutine(BornLevel(row.LevelPrefab()));
}

Routine BallLevels::BornLevel(std::string name) {
    co_await EndOfFrame();
    if (m_prefabDic.contains(name)) Place(m_prefabDic[name]);
    else {
        auto arrived = [self = Ref(this), name](Ref<Template> level) { self->Place(self->m_prefabDic[name] = level); };
        // Only Place clears building_, so LoadLevel has to call back, or later builds are ignored.
        LoadLevel(Lower(name), arrived);
    }
}

void BallLevels::Place(Ref<Template> level) {
    m_levelObj = Instantiate(level, transform);
    m_levelObj->transform->localPosition(Vector3::zero);
    m_levelObj->transform->localEulerAngles(Vector3::zero);
    m_levelObj->transform->localScale(Vector3::one);
    // Cleared before OnBorn, so that OnBorn may itself call Build.
    building_ = false;
    OnBorn();
}

}
