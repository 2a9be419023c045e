#include "minigames/host/luagames/swindolet/RemainEnemyArrowView.h"
#include "minigames/host/luagames/swindolet/PoolTool.h"
#include <numeric>

DESCRIBE(tq::Swindolet::VisibleOrInvisible, engine::Component) { STATE(isVisible) }
DESCRIBE(tq::Swindolet::EnemyData, engine::Component) {
    FIELDS(mVisibleOrInvisible)
    VIEWS(isVisible)
}
DESCRIBE(tq::Swindolet::RemainEnemyArrowView, engine::Component) { FIELDS(isStartShowArrow, tipContent, arrowTmp, arrowParent, myCamera) }

namespace tq::Swindolet {

void RemainEnemyArrowView::Awake() { tipContent->object->SetActive(false); }

void RemainEnemyArrowView::Start() {
    m_Player = FindByTag("Player");
    upLength = downLength = tipContent->rect().height / 2 * 0.88f;
    hLength = tipContent->rect().width / 2 * 0.88f;
    cameraSeeDir = Vector3::ProjectOnPlane(myCamera->transform->forward(), Vector3::up);
    StartRoutine(KeepUpdating());
}

Routine RemainEnemyArrowView::KeepUpdating() {
    for (;;) {
        co_await Seconds(updateDuration);
        Guarded("arrows to enemies", [&] { UpdateArrows(); });
    }
}

// Angles are those on the screen, from −180 to 180: 0 to the right, 90 up.
void RemainEnemyArrowView::UpdateArrows() {
    if (!isStartShowArrow) return;
    tipContent->object->SetActive(true);
    Vector3 ballPos = m_Player->transform->position();
    List<int> sectors;  // in the order in which they came up
    std::map<int, List<float>> angleTempDic;
    for (auto& enemy : FindAllByTag("Enemy")) {
        auto data = enemy->GetComponent<EnemyData>();
        if (!data || data->isVisible()) continue;
        Vector3 to = Vector3::ProjectOnPlane(enemy->transform->position() - ballPos, Vector3::up);
        float angle = Vector3::SignedAngle(cameraSeeDir, to, Vector3::down) + 90;
        if (angle > 180) angle -= 360;
        int sector = CeilToInt(angle - 0.001f) / angleStep * angleStep;  // a whole angle may come out a hair above itself
        if (!sectors.Contains(sector)) sectors.Add(sector);
        angleTempDic[sector].Add(angle);
    }
    PoolTool::TransformChildLoop(
        arrowParent, sectors,
        [&](Ref<Transform> arrow, int sector, int) {
            auto& angles = angleTempDic[sector];
            float mean = std::accumulate(angles.begin(), angles.end(), 0.f) / float(angles.size());
            As<RectTransform>(arrow)->anchoredPosition(Vector2(std::cos(mean * DegToRad), std::sin(mean * DegToRad)) * EdgeDistance(mean));
            arrow->localEulerAngles({0, 0, float(sector) + 90 + angleOffset});
        },
        arrowTmp);
}

// From the middle of the rectangle to its edge.
float RemainEnemyArrowView::EdgeDistance(float angle) const {
    float vertical = angle > 0 ? upLength : downLength;
    float slope = std::min(std::abs(angle), 180 - std::abs(angle));
    if (slope == 0) return hLength;
    if (slope == 90) return vertical;
    return std::min(hLength / std::cos(slope * DegToRad), vertical / std::sin(slope * DegToRad));
}

}
