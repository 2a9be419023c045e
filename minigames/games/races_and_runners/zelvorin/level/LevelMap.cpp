#include "minigames/games/races_and_runners/zelvorin/level/LevelMap.h"
#include "engine/draw/renderer.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::LevelEventClick, engine::Component) {
    FIELDS(mode, matList, digitList, meshList, lockGo, bonusGo, bonusGo_Broken, bossGo, selectEffect)
    STATE(level)
    METHODS(InitData, RefreshInfo)
}
DESCRIBE(ZelvorinEnter::MapBehaviour, engine::Component) {
    FIELDS(pointTrans, levelGo, parentTrans, number, startId)
    STATE(levelList)
    STATICS(Instance)
    METHODS(GetRoutePosition, GetCurveRoutePosition, GetCurRouteId, GetIntervalLength)
}
DESCRIBE(ZelvorinEnter::MapCameraFollow, engine::Component) {
    FIELDS(distance, height, smoothness, speed)
    STATE(isFollow, curPositionId)
    STATICS(Instance)
    METHODS(InitCameraStatue, SetCameraTargetVec, SetCameraFollowStatue)
}
DESCRIBE(ZelvorinEnter::MapPanel, engine::Component) { FIELDS(goldText) }
DESCRIBE(ZelvorinEnter::LevelItemShow, engine::Component) {
    FIELDS(levelIndex, levelText, indicatorGo, bounsLevelIcon, selectColor)
    STATE(showLevel)
}
DESCRIBE(ZelvorinEnter::DailyRace, engine::Component) { FIELDS(dailyFillImage) }
DESCRIBE(ZelvorinEnter::DailyResultPanel, engine::Component) {
    FIELDS(dailyFillImage, dailyPercentText, _dlg)
    METHODS(Btn_OnVedioAgainClick, Btn_OnReturnMainwindowClick)
}

namespace ZelvorinEnter {

// ---- a marker --------------------------------------------------------------------------------------------------------------------------

static RoadType RoadOf(int level) { return Tables()->stageConfig->Row(level).roadType; }

void LevelEventClick::OnEnable() {
    isTrigger = false;
    ActionMgr::Instance().OnSelectLevelAction.Add({this, &LevelEventClick::RefreshInfo});
}
void LevelEventClick::OnDisable() { ActionMgr::Instance().OnSelectLevelAction.Remove({this, &LevelEventClick::RefreshInfo}); }

void LevelEventClick::InitData(int newLevel) {
    level = newLevel;
    RefreshInfo(false);
}

void LevelEventClick::RefreshInfo(bool isFlag) {
    const auto& game = GameMgr::Instance();
    const bool locked = level > game.HeightestLevel(), present = level == game.curLevel;
    auto show = [](const Ref<SceneObject>& part, bool on) {
        if (part) part->SetActive(on);
    };
    if (auto body = mode ? mode->GetComponent<Renderer>() : nullptr; body && matList.count() > 2)
        body->sharedMaterial(matList[locked ? 0 : present ? 2 : 1]);
    transform->localScale(Vector3::one * (present ? 1.3f : 1));
    show(selectEffect, present);
    isTrigger = isFlag;
    if (level < 0) return;
    ShowDigits(locked);
    show(lockGo, locked);
    show(bonusGo, locked && RoadOf(level) == RoadType::Bonus);
    show(bonusGo_Broken, !locked && RoadOf(level) == RoadType::Bonus);
    show(bossGo, RoadOf(level) == RoadType::Boss);
    if (!bossGo || RoadOf(level) != RoadType::Boss) return;
    if (bossMode) Destroy(bossMode);
    int boss = -1;
    for (int id = 1; id <= level; ++id) boss += RoadOf(id) == RoadType::Boss;
    const auto& bosses = SceneGen::Instance->bossMapPrefabs;
    if (boss < bosses.count()) bossMode = Instantiate(bosses[boss], bossGo->transform);
}

void LevelEventClick::ShowDigits(bool locked) {
    const std::string digits = std::to_string(level);
    for (int i = 0; i < digitList.count(); ++i) {
        const bool used = !locked && i == std::min(int(digits.size()), 3) - 1;
        digitList[i]->SetActive(used);
        for (int d = 0; used && d < digitList[i]->transform->childCount() && d < int(digits.size()); ++d)
            digitList[i]->transform->child(d)->GetComponent<MeshFilter>()->sharedMesh = meshList[digits[d] - '0'];
    }
}

void LevelEventClick::OnPointerClick(PointerEvent&) {
    auto& game = GameMgr::Instance();
    const int heightest = game.HeightestLevel();
    if (isTrigger || level == game.curLevel || level > heightest) return;
    if (RoadOf(level) != RoadType::normal && level != heightest) return;
    Play(SoundType::Button);
    game.SetCurLevel(level);
    LogInfo(Format("当前关卡等级 ：{}", level));
    ActionMgr::Instance().OnSelectLevelAction(true);
    StartRoutine(Choose());
}
Routine LevelEventClick::Choose() {
    co_await Seconds(0.5);
    SceneGen::Instance->GenerateEndLessRoadClip(GameMgr::Instance().ReturnInfoId());
    if (MainWindow::Instance) MainWindow::Instance->MapToMainWindow();
}

// ---- the route -------------------------------------------------------------------------------------------------------------------------

void MapBehaviour::CreateLevelInfo() {
    for (int i = 0; i < pointTrans.count(); ++i) {
        auto marker = Instantiate(levelGo, parentTrans);
        marker->transform->position(pointTrans[i]->position());
        levelList.Add(marker->GetComponent<LevelEventClick>());
        levelList.Last()->InitData(i + 1);
        pointTrans[i]->object->SetActive(false);
        marker->SetActive(true);
    }
}

List<Vector3> MapBehaviour::GetRoutePosition() const {
    constexpr float Lead = 3;  // before the first point, and beyond the last
    List<Vector3> stops;
    auto go = [&](Vector3 from, Vector3 to) {
        for (int i = 1; i <= number; ++i) stops.Add(from + (to - from) * (float(i) / float(number)));
    };
    if (pointTrans.empty()) return stops;
    const Vector3 first = pointTrans[0]->position(), last = pointTrans.Last()->position(), lead(0, 0, Lead);
    go(first - lead, first);
    for (int i = startId; i + 1 < pointTrans.count(); ++i) go(pointTrans[i]->position(), pointTrans[i + 1]->position());
    go(last, last + lead);
    return stops;
}

// One smooth curve over all points.
List<Vector3> MapBehaviour::GetCurveRoutePosition() const {
    if (pointTrans.empty()) return {};
    List<Vector3> control{pointTrans[0]->position() - Vector3(0, 0, 3)}, stops;
    for (auto& point : pointTrans) control.Add(point->position());
    control.Add(pointTrans.Last()->position() + Vector3(0, 0, 3));
    const int samples = number * pointTrans.count();
    for (int i = 0; i < samples; ++i) {
        List<Vector3> points = control;
        for (int left = points.count() - 1; left > 0; --left)
            for (int k = 0; k < left; ++k) points[k] = Vector3::Lerp(points[k], points[k + 1], float(i) / float(samples));
        stops.Add(points[0]);
    }
    return stops;
}

void MapCameraFollow::Awake() {
    WithInstance::Awake();
    cameraStartPos = transform->position();
}
void MapCameraFollow::OnEnable() {
    InitCameraStatue();
    ActionMgr::Instance().OnSelectLevelAction(false);
}

void MapCameraFollow::InitCameraStatue() {
    const auto& map = *MapBehaviour::Instance;
    const int n = map.GetIntervalLength();
    isFollow = false;
    routeList = map.GetRoutePosition();
    if (routeList.count() <= n) return;
    offsetVec = cameraStartPos - routeList[n];
    curPositionId = std::clamp(map.GetCurRouteId(GameMgr::Instance().curLevel), n, std::max(routeList.count() - n - 1, n));
    SetCameraTargetVec(0);
}
void MapCameraFollow::SetCameraTargetVec(int addId) {
    if (routeList.empty()) return;
    curPositionId = std::clamp(curPositionId + addId, 0, routeList.count() - 1);
    camTarget = routeList[curPositionId] + offsetVec;
}

void MapCameraFollow::Update() {
    if (!isFollow || !MapBehaviour::Instance || Time::frameTime() <= 0) return;
    const int n = MapBehaviour::Instance->GetIntervalLength();
    const float y = Input::pointerPosition().y;
    if (Input::ButtonDown()) mouseBegin_Y = y;
    if (Input::ButtonHeld()) SetCameraTargetVec(-int((y - std::exchange(mouseBegin_Y, y)) * speed));
    if (Input::ButtonUp()) SetCameraTargetVec(curPositionId < n ? n : curPositionId > routeList.count() - n - 1 ? -n : 0);
    const Vector3 goal = camTarget + Vector3(0, height, -distance);
    transform->position(Vector3::SmoothDamp(transform->position(), goal, velocity, smoothness, Time::frameTime()));
}

// ---- strips and panels -----------------------------------------------------------------------------------------------------------------

void LevelItemShow::OnEnable() {
    const int c = GameMgr::Instance().curLevel - 1;
    const bool chosen = levelIndex == c % 5 + 1;
    showLevel = levelIndex + c - c % 5;
    levelText->text(std::to_string(showLevel));
    levelText->object->SetActive(showLevel % 5 != 0);
    levelText->color(chosen ? selectColor : Color::white);
    bounsLevelIcon->SetActive(showLevel % 5 == 0);
    indicatorGo->SetActive(chosen);
}

void DailyRace::OnEnable() { dailyFillImage->fillAmount(1 - SceneControl::Instance->GetCurProgressPercent()); }
void DailyResultPanel::OnEnable() {
    const float done = 1 - SceneControl::Instance->GetCurProgressPercent();
    dailyFillImage->fillAmount(done);
    dailyPercentText->text(Format("{}%", int(done * 100)));
    if (done < 0.5f) LogInfo("什么都没有.........");
}
void DailyResultPanel::Btn_OnReturnMainwindowClick() {
    LogInfo("回到主界面..........");
    if (_dlg) _dlg->SetActive(false);
}

}
