#include "minigames/games/line_drawing/plenmark/BrixScene.h"
#include "engine/draw/screen.h"
#include "engine/ui/canvas.h"
#include "minigames/games/line_drawing/plenmark/BrixEnter.h"

using namespace engine;

DESCRIBE(Plenmark::BrixScene, Component) {
    FIELDS(_cut, Sheep, SheepSpeed, Draw, TimeLimit, PrefabTxtTimer, PrefabLastLine, PrefabDirLight, PrefabFinger, CutMesh, SheepDown)
    METHODS(Init, Cut, ResetGuide, Over, TimeOver, Restart)
}
DESCRIBE(Plenmark::UiMgr, Component) { FIELDS(TxtTimer, UICamera) }
DESCRIBE(Plenmark::GuideMgr, Component) {}

namespace Plenmark {

// Half the height that a camera sees; a tall screen shows the same width.
static float ViewSize() {
    constexpr float Size = 6.4f, UsualShape = 1.7777778f;
    const int shape = Screen::height / std::max(Screen::width, 1);
    return shape < 2 ? Size : (float(shape) / UsualShape + 0.1f) * Size;
}

// ---- setting up ----------------------------------------------------------------------------------------------------------------

void BrixScene::Awake() {
    auto camera = transform->Find("gameCamera")->GetComponent<Camera>();
    camera->depth = 1;
    camera->orthographicSize = ViewSize();
    Sheep->AddEvtOverListener({this, &BrixScene::Over});
    timer_ = Instantiate(PrefabTxtTimer, transform)->GetComponentInChildren<Text>();
    timer_->object->SetActive(false);
    audio_ = GetComponent<AudioSource>();
    audio_->volume = BrixEnter::bgmVolume;
    Draw->SetLineLast(Instantiate(PrefabLastLine));
    Instantiate(PrefabDirLight, transform);
    Draw->SetClod(GetComponentInChildren<Clod>(true));
}

void BrixScene::Init(int levelId, const kits::ActionTable&) {
    if (levelId == 1) guide_ = PrefabFinger;
    Draw->SetLevelId(levelId);
}

void BrixScene::Start() { Begin(); }

void BrixScene::Begin() {
    startTime_ = Time::realTime();
    elapsed_ = 0;
    sheepRuns_ = false;
    StopAllRoutines();  // a sheep that was about to start stays too
    StartRoutine(ShowGuide());
}

void BrixScene::Restart() {
    _cut->Restart();
    Sheep->Restart();
    Draw->Restart();
    timer_->object->SetActive(false);
    Begin();
}

Routine BrixScene::ShowGuide() {
    co_await Seconds(1);
    if (BrixEnter::Instance()->playing() && !sheepRuns_ && guide_) guide_->SetActive(true);
}
void BrixScene::ResetGuide() {
    if (guide_) guide_->SetActive(false);
}

// ---- playing -------------------------------------------------------------------------------------------------------------------

bool BrixScene::Cut(List<Vector3> points) {
    Vector3 start = points[0], end = points[1];
    start.z = end.z = 0;
    if (start.x == end.x) return false;
    Vector3 normal(end.y - start.y, start.x - end.x, 0);
    if (normal.y < 0) normal = -normal;
    if (!_cut->CustomCut((end.y - start.y) * (end.x - start.x) >= 0, start, end, normal)) return false;
    StartRoutine(StartSheep());
    ResetGuide();
    Play(CutMesh);
    return true;
}

Routine BrixScene::StartSheep() {
    sheepRuns_ = true;
    co_await Seconds(0.5f);
    Sheep->StartMove(SheepSpeed);
}

void BrixScene::Update() {
    if (!BrixEnter::Instance()->playing() || !sheepRuns_) return;
    const float remaining = TimeLimit - elapsed_;
    elapsed_ += Time::frameTime();
    if (remaining < 0) return TimeOver();
    timer_->text(Format("{}", CeilToInt(remaining)));
    timer_->object->SetActive(true);
}

void BrixScene::TimeOver() {
    sheepRuns_ = false;
    Sheep->Fail();
}

void BrixScene::Over(bool succ) {
    auto game = BrixEnter::Instance();
    if (!game->playing()) return void(StartRoutine(OverAfterPause(succ)));  // the host's Pause doesn't hold the sheep
    sheepRuns_ = false;
    LogInfo(Format("{:.1f}", Time::realTime() - startTime_));
    timer_->object->SetActive(false);
    if (succ) return game->Finish();
    Play(SheepDown);
    game->Fail();
}

Routine BrixScene::OverAfterPause(bool succ) {
    co_await Until([] { return BrixEnter::Instance()->playing(); });
    Over(succ);
}

void BrixScene::Play(Ref<AudioClip> clip) {
    audio_->Stop();
    audio_->clip(clip);
    audio_->Play();
}

// ---- the countdown -------------------------------------------------------------------------------------------------------------

void UiMgr::Awake() { UICamera->orthographicSize = ViewSize(); }

void UiMgr::Start() {
    const float scale = float(Screen::height) / 1334;  // of the screen that it was drawn for
    TxtTimer->fontSize(CeilToInt(60 * scale));
    auto rect = TxtTimer->rectTransform();
    rect->sizeDelta({800, 300});
    rect->anchoredPosition({rect->anchoredPosition().x, -120 * scale});
}

}
