#include "minigames/games/block_and_path/wisperlo/GameMgr.h"
#include "engine/data/text.h"
#include "engine/math/color.h"
#include "engine/math/random.h"
#include "minigames/games/block_and_path/wisperlo/Grid.h"
#include "minigames/games/block_and_path/wisperlo/LevelView.h"
#include "minigames/games/block_and_path/wisperlo/SawCtrl.h"
#include "minigames/games/block_and_path/wisperlo/StepCtrl.h"
#include "minigames/games/block_and_path/wisperlo/WisperloEnter.h"

using namespace engine;

DESCRIBE(Wisperlo::StaticPool, starter::TableHolder) {}
DESCRIBE(Wisperlo::SoundMgr, kits::PooledSound) {
    VIEWS(Instance)
    METHOD(StopPlay, [](Ref<Wisperlo::SoundMgr> self, int index) { self->StopPlayAudio(index); })
}
DESCRIBE(Wisperlo::FogInfo) { FIELDS(sceneFogColor, sceneFogMode, sceneFogStartDistance, sceneFogEndDistance) }
DESCRIBE(Wisperlo::GameMgr, Component) {
    FIELDS(levelTextAsset, levelView, delayTime, gameCamera, uiCamera, uiPointPrefab, uiLinePrefab, scenePointPrefab, sceneLinePrefab)
    FIELDS(sceneSawPrefab, stepLinePrefab, gridCtrl, ratio, bornPointList, mainColor, emissionColor, commonMat, changeTime, sawTime)
    FIELDS(cameraMoveTime, cameraMoveValue, insideMoveValue, insideMoveTime, insideBigScale, insideScaleTime, scaleLine)
    FIELDS(winFxObj, disappearFxObj, fogInfoList, audioSource, rotStepCtrlList)
    STATE(m_stepCtrlList, m_index, m_initIndexList)
    VIEWS(Instance)
    METHODS(SetInitStatus, GetTargetStepCtrl, ResetGame, StopSuccess, ResultSuccuss, ResultFail)
    METHODS(InitPoint, ResetPoint, CheckCanAddPoint, AllPointFinish, StartSaw, EndSaw, CheckFinish, SetCurStepLine)
}

namespace Wisperlo {

constexpr int Sceneries = 3;
constexpr float BoardSize = 14;
constexpr float SawStop = 3.5f, SawPast = 20;  // the saws halt before a board, and again behind it

SoundMgr::SoundMgr() { limitsLoops = unscaled = false; }
float SoundMgr::Volume(float) const { return WisperloEnter::effectVolume; }

void GameMgr::Init() {
    m_cameraInitPos = gameCamera->transform->localPosition();
    m_skybox = gameCamera->GetComponent<Skybox>();
    StaticPool::Register<LevelStatic>(levelTextAsset);
}

void GameMgr::Start() {
    m_sawInitPos = SawCtrl::Instance()->transform->position();
    if (audioSource) audioSource->volume = WisperloEnter::bgmVolume;
}

void GameMgr::OnDestroy() {
    m_twList.Kill();
    StopSuccess();
    SingletonMonoBehaviorNoDestroy::OnDestroy();
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void GameMgr::SetInitStatus(Callback<void()> callback, bool isReset) {
    m_end = false;
    if (isReset && !m_isBorn) return;  // it is being built
    m_callback = std::move(callback);
    m_twList.Kill();
    levelView->UpdateLevel();
    ShowCameras(false);
    for (auto& board : std::exchange(m_stepCtrlList, {})) Destroy(board->object);
    m_isBorn = false;
    StartRoutine(BornLevel());
}

void GameMgr::ShowCameras(bool shown) {
    uiCamera->object->SetActive(shown);
    gameCamera->object->SetActive(shown);
}

// A board's name without the angle by which it is turned.
static std::string TemplateName(const std::string& step) {
    auto parts = Split(Lower(step), "_");
    if (parts.count() < 2) throw Error("not the name of a board: " + step);
    return parts[0] + "_" + parts[1];
}

Routine GameMgr::BornLevel() {
    co_await EndOfFrame();
    auto entry = WisperloEnter::Instance();
    auto row = StaticPool::Get<LevelStatic>()->GetByKey(entry->levelId);
    if (!row) {
        entry->NoSuchLevel();
        co_return;
    }
    m_stepNameList = {row->Step1()};
    for (auto& step : {row->Step2(), row->Step3(), row->Step4(), row->Step5()})
        if (!step.empty()) m_stepNameList.Add(step);
    std::set<std::string> templates;  // two boards may share one
    for (auto& step : m_stepNameList) templates.insert(TemplateName(step));
    const int scenery = ToInteger(row->MapId()).value_or(0);
    if (scenery < 1 || scenery > Sceneries) throw Error(Format("level {} has no scenery \"{}\"", entry->levelId, row->MapId()));
    Furnish(scenery);

    m_prefabDic.clear();
    for (auto& name : templates)
        entry->LoadTemplate(Format("dezororevo/wisperlo/prefab/scene/steps/{}.prefab", name),
                            [self = Ref(this), name, count = templates.size()](Ref<Template> board) {
                                if (!self) return;
                                self->m_prefabDic[name] = board;
                                if (self->m_prefabDic.size() == count) self->BornStep();
                            });
}

void GameMgr::Furnish(int scenery) {
    auto entry = WisperloEnter::Instance();
    entry->Load<Material>(Format("dezororevo/wisperlo/art/materials/haldromerebluesky0{}.mat", scenery), [self = Ref(this)](auto sky) {
        if (self && self->m_skybox) self->m_skybox->material = sky;
    });
    if (scenery <= fogInfoList.count()) {
        auto& fog = fogInfoList[scenery - 1];
        RenderSettings::fog = true;
        ParseColor(fog.sceneFogColor, RenderSettings::fogColor);
        RenderSettings::fogMode = fog.sceneFogMode;
        RenderSettings::fogStartDistance = fog.sceneFogStartDistance;
        RenderSettings::fogEndDistance = fog.sceneFogEndDistance;
    }
    const auto name = Format("scenes_0{}", scenery);
    if (m_sceneDic.contains(name)) return;
    entry->LoadTemplate(Format("dezororevo/wisperlo/prefab/scene/{}.prefab", name), [self = Ref(this), name](Ref<Template> scene) {
        if (self) self->m_sceneDic[name] = Instantiate(scene, self->transform);
    });
}

// A board's place is its lower right corner, so one that is turned must be shifted to stay there.
static Vector3 ShiftOf(float angle) {
    if (angle == 90) return {0, BoardSize, 0};
    if (angle == 180) return {-BoardSize, BoardSize, 0};
    if (angle == 270) return {-BoardSize, 0, 0};
    return {};
}

void GameMgr::BornStep() {
    for (auto& step : m_stepNameList) {
        const auto parts = Split(Lower(step), "_");
        const float angle = parts.count() > 2 ? float(ToNumber(parts[2]).value_or(0)) : 0;
        auto board = Instantiate(m_prefabDic[TemplateName(step)], bornPointList[m_stepCtrlList.count()])->NeedComponent<StepCtrl>();
        if (parts.count() > 2) {
            auto turned = GetTargetStepCtrl(Lower(step));
            if (!turned) throw Error("there is no outline for the board " + step);
            board->targetIndexList = turned->targetIndexList;
        }
        m_stepCtrlList.Add(board);
        board->CreateLine();
        board->transform->localPosition(ShiftOf(angle));
        board->transform->localEulerAngles({0, 0, angle});
        board->transform->localScale(Vector3::one);
    }
    ShowCameras(true);
    m_isBorn = true;
    m_isEnd = false;
    InitPoint();
    StartPuzzle();
    m_callback.Try();
}

Ref<StepCtrl> GameMgr::GetTargetStepCtrl(const std::string& name) const {
    for (auto& board : rotStepCtrlList)
        if (Lower(board->name()) == name) return board;
    return {};
}

void GameMgr::ResetGame() {
    if (m_winFx) Destroy(std::exchange(m_winFx, nullptr));
    SoundMgr::Instance()->Reset();
    m_twList.Kill();
    auto saws = SawCtrl::Instance();
    saws->ResetGame();
    gridCtrl->ResetGame();
    gameCamera->transform->SetParent(saws->transform);
    gameCamera->transform->localPosition(m_cameraInitPos);
    saws->transform->position(m_sawInitPos);
    m_index = 0;
}

void GameMgr::StopSuccess() {
    m_isEnd = true;
    m_tweenDelay.Kill();
}

void GameMgr::StopGame() {
    m_end = true;
    SawCtrl::Instance()->KillTweens();
    SoundMgr::Instance()->Reset();
    if (Board()) Board()->KillTweens();
}

void GameMgr::ResultSuccuss() {
    if (m_end) return;
    WisperloEnter::Instance()->WinIsSure();
    SoundMgr::Instance()->PlayAudio(WonSound);
    m_winFx = Instantiate(winFxObj, gameCamera->transform);
    m_winFx->transform->localPosition({-3.55f, -4.28f, 6.92f});
    m_winFx->transform->localScale(Vector3::one * 3);
    m_winFx->transform->localEulerAngles({-120, -90, 0});
    EndSoon(true);
    m_end = true;
}

void GameMgr::ResultFail() {
    if (m_end) return;
    StopGame();
    SoundMgr::Instance()->PlayAudio(DropSound);
    EndSoon(false);
}

void GameMgr::EndSoon(bool won) {
    m_tweenDelay = Tweens::DelayedCall(delayTime, [self = Ref(this), won] {
        if (!self || self->m_isEnd) return;
        won ? WisperloEnter::Instance()->Success() : WisperloEnter::Instance()->Fail();
    });
}

// ---- the ring ------------------------------------------------------------------------------------------------------------------

void GameMgr::InitPoint() {
    auto& target = Board()->targetIndexList;
    const int places = SawCtrl::Instance()->pointList.count();
    if (target.count() >= places) throw Error("a board's outline has more corners than the grid has room for");
    m_initIndexList.clear();
    while (m_initIndexList.count() < target.count()) {
        const int place = Random::Range(0, places);
        const bool first = m_initIndexList.empty();  // not on the outline, so that the ring can't match at once
        if (!(first ? target : m_initIndexList).Contains(place)) m_initIndexList.Add(place);
    }
}

void GameMgr::ResetPoint() {
    auto& ring = m_initIndexList;
    const int need = Board()->targetIndexList.count();
    if (ring.count() > need) ring.resize(need);
    List<int> spare;
    for (int place = 0; place < SawCtrl::Instance()->pointList.count(); ++place)
        if (!ring.Contains(place)) spare.Add(place);
    for (int i = 0; i < ring.count() && ring.count() < need; ++i) {  // first those that leave the outline as it is
        const int end = i + 1 < ring.count() ? i + 1 : 0;
        for (int k = 0; k < spare.count() && ring.count() < need;)
            if (CheckCanAddPoint(spare[k], ring[i], ring[end])) ring.Insert(end, spare.Take(k));
            else ++k;
    }
    while (ring.count() < need) ring.Add(spare.Take(0));
}

bool GameMgr::CheckCanAddPoint(int checkIndex, int index1, int index2) const {
    auto place = [](int i) { return Vector2(SawCtrl::Instance()->pointList[i]->position()); };
    const Vector2 p = place(checkIndex), a = place(index1), b = place(index2), edge = b - a;
    if ((p.x - a.x) * edge.y != (p.y - a.y) * edge.x) return false;
    auto within = [](float v, float end1, float end2) { return v >= std::min(end1, end2) && v <= std::max(end1, end2); };
    return std::abs(edge.x) >= std::abs(edge.y) ? within(p.x, a.x, b.x) : within(p.y, a.y, b.y);
}

void GameMgr::StartPuzzle() {
    MainCtxEvtManager::PubEvt(MainEventDefine::INIT_CONTROLLER_POINT, m_initIndexList);
    MainCtxEvtManager::PubEvt(MainEventDefine::INIT_TARGET_POINT, Board()->targetIndexList);
    gridCtrl->object->SetActive(true);
    levelView->SetInitTipImg();
}

// ---- the cut -------------------------------------------------------------------------------------------------------------------

void GameMgr::AllPointFinish() {
    gridCtrl->EnableAllCell(false);
    gridCtrl->FinishShow();
    levelView->SetTipBtn(false);
    SawCtrl::Instance()->ShowSmoke();
    SoundMgr::Instance()->PlayAudio(MatchSound);
    const float pulses = 0.2f * float(Board()->targetIndexList.count()) + 0.4f;
    m_twList.Add(Tweens::DelayedCall(std::max(pulses, 2.f), [self = Ref(this)] {
        auto board = self->Board();
        self->gridCtrl->object->SetActive(false);
        SawCtrl::Instance()->StartMove(board->transform->position().z - SawStop);
        board->DisappearFx();
        board->SetCommon();
    }));
}

void GameMgr::StartSaw() {
    SoundMgr::Instance()->PlayAudio(CutSound);
    Board()->StartSaw();
    auto camera = gameCamera->transform;
    auto letGo = [self = Ref(this)] { self->gameCamera->transform->SetParent(self->transform); };
    m_twList.Add(
        Tweens::LocalMoveZ(camera, camera->localPosition().z - cameraMoveValue, cameraMoveTime).SetEase(Ease::Linear).OnComplete(letGo));
    SawCtrl::Instance()->Sawing();
}

void GameMgr::EndSaw() {
    SoundMgr::Instance()->PlayAudio(CutEndSound);
    SawCtrl::Instance()->ContinueMove(Board()->transform->position().z + SawPast);
}

void GameMgr::CheckFinish() {
    if (m_index + 1 == m_stepCtrlList.count()) return ResultSuccuss();
    gameCamera->transform->SetParent(SawCtrl::Instance()->transform);
    m_twList.Add(Tweens::LocalMoveZ(gameCamera->transform, m_cameraInitPos.z, cameraMoveTime).SetEase(Ease::Linear));
    NextStep();
}

void GameMgr::NextStep() {
    m_initIndexList = Board()->targetIndexList;
    ++m_index;
    ResetPoint();
    ResetInfo();
    StartPuzzle();
}

void GameMgr::ResetInfo() {
    gridCtrl->ResetInfo();
    SawCtrl::Instance()->ResetInfo();
}

void GameMgr::SetCurStepLine(int index, Vector3 pos) {
    Board()->SetStepLineStatus(true);
    Board()->UpdatePoint(index, pos);
}

}
