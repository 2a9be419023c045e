/*
 * Runs the screen's pages and the sounds. ViewMgr finds a page by its child name, switches it on
 * and calls OnShow. InfoPage does its work in Update, which moves the word of praise, redraws the
 * boss's life, counts the battle time down and swings the finger; the other methods mostly set the
 * state that Update acts on. The time running out is passed on to the hero. AudioManager maps
 * names to sources once and plays from that map.
 */
#include "minigames/games/races_and_runners/midrevanto/Pages.h"
#include "engine/animation/animator.h"
#include "engine/draw/screen.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "minigames/games/races_and_runners/midrevanto/MiDrevantoEnter.h"

using namespace engine;

DESCRIBE(MiDrevanto::BaseView, Component) {
    OVERLOAD(OnShow, void())
    OVERLOAD(OnShow, void(const Value&))
    METHODS(OnHide)
}
DESCRIBE(MiDrevanto::ViewMgr, Component) {
    STATE(uiList)
    OVERLOAD(Show, void(const std::string&))
    OVERLOAD(Show, void(const std::string&, const Value&))
    METHODS(Hide, IsShow)
}
DESCRIBE(MiDrevanto::InfoPage, MiDrevanto::BaseView) {
    FIELDS(text, bossLife, bossTime, startTip, attackTip, finger, evaluations, lifeBar, timeBar)
    STATE(dictionary, _battleCountdown, useFinger, fingerDir, fingerPos, fingerStartX, fingerStartY, fingerEndX, fingerEndY, fingerSpd,
          poping, floating, currentEvaluation)
    VIEWS(battleCountdown)
    METHODS(ShowStartTip, HideStartTip, ShowAttackTip, HideAttackTip, Battle, ShowEvaluation, BreakEvaluation)
}
DESCRIBE(MiDrevanto::StartPage, MiDrevanto::BaseView) { FIELDS(StartBtn, levelScale) }
DESCRIBE(MiDrevanto::LevelPage, MiDrevanto::BaseView) {
    FIELDS(item, layout, sword, backBtn, scrollView)
    STATE(generated)
    METHODS(Refresh)
}
DESCRIBE(MiDrevanto::ResultPage, MiDrevanto::BaseView) {
    FIELDS(winTitle, defeatTitle, restartBtn, backBtn, nextBtn)
    STATE(isWin)
}
DESCRIBE(MiDrevanto::AudioManager, Component) {
    STATE(dic)
    METHODS(Play, ClearAll)
}
DESCRIBE(MiDrevanto::TextOutline, kits::TextOutline) {}

namespace MiDrevanto {

// The page is switched on before the caller runs OnShow. The name has to be that of a child, since
// the result of Find is used unchecked.
Ref<BaseView> ViewMgr::Open(const std::string& view) {
    const auto page = transform->Find(view);
    page->object->SetActive(true);
    return page->GetComponent<BaseView>();
}
// OnHide runs after the object has been switched off.
void ViewMgr::Hide(const std::string& view) {
    const auto page = transform->Find(view);
    page->object->SetActive(false);
    page->GetComponent<BaseView>()->OnHide();
}

// ---- in play -------------------------------------------------------------------------------------------------------------------

constexpr float WideScreen = 0.74f;
// At 80 units a second the climb of 90 takes 1.125 seconds.
constexpr float WordStart = 190, WordEnd = 280;  // the height of the praise

void InfoPage::Awake() {
    // The images' names are the keys that ShowEvaluation is called with; of two with the same name
    // the later one stays.
    for (auto& image : evaluations->GetComponentsInChildren<Image>(true)) dictionary[image->name()] = image;
    // A screen of 1080 by 1920 has 0.5625 and keeps the layout; one of 1536 by 2048 has 0.75 and
    // is rearranged. The casts keep the division from being done in whole numbers.
    if (float(Screen::width) / float(Screen::height) <= WideScreen) return;
    // Moves relative to where the thing is now, so it must run once only; a second pass would
    // shift everything again.
    const auto lift = [](const auto& what, float by) {
        what->transform->localPosition(what->transform->localPosition() + Vector3(0, by, 0));
    };
    lift(text, 135);
    lift(bossLife, -200);
    lift(bossTime, -200);
}

void InfoPage::OnShow() {
    useFinger = false;
    text->text(Lang(30510007, App::currentLevel + 1));
    attackTip->GetComponentInChildren<Text>(true)->text(TinyStaticData::TinyLang::Get(30510008));
    startTip->GetComponentInChildren<Text>(true)->text(TinyStaticData::TinyLang::Get(30510009));
    for (auto& hidden : {startTip, attackTip, finger, bossLife, bossTime}) hidden->SetActive(false);
    // Zero also keeps the clock still: Update counts down only from a value above zero, which
    // Battle sets.
    battleCountdown(0);
}

// Keeps value and bar together, so the time should be changed through here. The bar shows the
// share of the full time: half of it left gives 0.5.
void InfoPage::battleCountdown(float v) {
    _battleCountdown = v;
    timeBar->fillAmount(v / App::battleCountdown);
}
// The casts come before the division, so 25 of 50 gives 0.5 and not 0. A level of 0 is taken as 1
// to avoid dividing by zero.
float InfoPage::LifeShare() const { return float(App::bossLife) / float(std::max(1, Boss()->mLevel())); }

// Update clamps between these points, so from must not lie to the right of to, nor below it.
void InfoPage::ShowTip(const Ref<SceneObject>& tip, float speed, Vector2 at, Vector2 from, Vector2 to) {
    tip->SetActive(true);
    finger->SetActive(true);
    fingerPos = {at.x, at.y, 0};
    finger->transform->localPosition(fingerPos);
    fingerSpd = speed;
    fingerStartX = from.x;
    fingerStartY = from.y;
    fingerEndX = to.x;
    fingerEndY = to.y;
    useFinger = true;
}
// Both ends share one height, so the finger moves sideways only: 200 units at 200 a second, one
// second each way. It sets out from 0, between the ends.
void InfoPage::ShowStartTip() { ShowTip(startTip, 200, {0, -276}, {-70, -276}, {130, -276}); }
// Here it goes 22 units right and 22 down, then back, at 100 a second: 0.22 seconds each way.
void InfoPage::ShowAttackTip() { ShowTip(attackTip, 100, {28, -136}, {28, -136}, {50, -158}); }

// Returns whether the tip was showing, so what the callers do afterwards happens once for each
// showing, however often they are called.
bool InfoPage::HideTip(const Ref<SceneObject>& tip) {
    if (!tip->active()) return false;
    tip->SetActive(false);
    finger->SetActive(false);
    useFinger = false;
    fingerSpd = 0;
    return true;
}
// Hiding the start tip is what sets the camera script to playing; if the tip was not up, nothing
// changes.
void InfoPage::HideStartTip() {
    if (HideTip(startTip)) App::mainCameraScript->isPlaying = true;
}
// The boss's bars, which Battle switched on, go away together with the tip.
void InfoPage::HideAttackTip() {
    if (!HideTip(attackTip)) return;
    bossLife->SetActive(false);
    bossTime->SetActive(false);
}

// Setting the full time here starts the clock, as Update counts down whatever is above zero.
void InfoPage::Battle() {
    ShowAttackTip();
    battleCountdown(App::battleCountdown);
    bossLife->SetActive(true);
    bossTime->SetActive(true);
    lifeBar->fillAmount(LifeShare());
}

void InfoPage::Update() {
    const float dt = Time::frameTime();
    MoveEvaluation(dt);  // also after the run, when the boss is sent flying
    if (!App::playerInited) return;
    lifeBar->fillAmount(LifeShare());
    if (App::bossLife > 0 && battleCountdown() > 0) {
        // Stopping at exactly 0 makes the comparison below reliable: 0.01 left and a frame of
        // 0.016 give 0, not -0.006. In the next frame the outer test fails, so TimeOut is called
        // once per countdown.
        battleCountdown(std::max(0.f, battleCountdown() - dt));
        if (battleCountdown() == 0) App::hero->TimeOut();
    }
    if (!useFinger) return;
    // One step serves both axes, and y falls while x grows, which makes the attack tip's path a
    // diagonal.
    const float step = fingerSpd * dt * float(fingerDir);
    fingerPos.x = Clamp(fingerPos.x + step, fingerStartX, fingerEndX);
    fingerPos.y = Clamp(fingerPos.y - step, fingerEndY, fingerStartY);
    // Clamp returns the end itself, so testing for equality works. The turn is decided by x alone;
    // the two x values must therefore differ.
    if (fingerPos.x == fingerStartX) fingerDir = 1;
    else if (fingerPos.x == fingerEndX) fingerDir = -1;
    finger->transform->localPosition(fingerPos);
}

// A word first grows at 3 a second, a third of a second from nothing to full size, then rises and
// vanishes: about 1.46 seconds in all.
void InfoPage::MoveEvaluation(float dt) {
    const auto word = evaluations->transform;
    if (poping) {
        const float scale = std::min(1.f, word->localScale().x + 3 * dt);
        word->localScale(Vector3::one * scale);
        if (scale == 1) {
            floating = true;
            poping = false;
        }
    }
    // Not an else: the word starts to rise in the same frame in which it reaches full size.
    if (floating) {
        const float y = std::min(WordEnd, word->localPosition().y + 80 * dt);
        word->localPosition({0, y, 0});
        if (y == WordEnd) BreakEvaluation();
    }
}

// Starts over even if another word is still on its way. A name that is not in the dictionary hides
// all the words, though the empty holder still runs its course.
void InfoPage::ShowEvaluation(const std::string& evaluationName) {
    LogInfo("[播放评价] >> " + evaluationName);
    currentEvaluation = evaluationName;
    evaluations->SetActive(true);
    for (auto& [name, image] : dictionary) image->object->SetActive(name == evaluationName);
    if (const auto word = dictionary.find(evaluationName); word != dictionary.end()) word->second->color(Color::white);
    evaluations->transform->localPosition({0, WordStart, 0});
    // Scale zero, from which MoveEvaluation lets the word grow.
    evaluations->transform->localScale({});
    floating = false;
    poping = true;
}
void InfoPage::BreakEvaluation() {
    floating = poping = false;
    evaluations->SetActive(false);
}

// ---- pages that the game never opens -------------------------------------------------------------------------------------------

static void BuildAgain() {
    App::InitScene();
    App::mainCameraScript->Reset();
}

void LevelPage::Awake() {
    constexpr int Levels = 80;
    item->SetActive(false);
    // Names count from 0 and labels from 1, so the entry named 0 reads 1. Refresh turns the names
    // back into level numbers, so they must stay plain integers.
    for (int i = 0; i < Levels; ++i) {
        const auto one = Instantiate(item, layout);
        one->name(Format("{}", i));
        one->transform->localScale(Vector3::one);
        one->GetComponentInChildren<Text>(true)->text(Format("{}", i + 1));
        one->GetComponent<Button>()->onClick.Add([i] { App::InitScene(i); });
        one->SetActive(true);
    }
    Refresh();
}
// The first showing is left to Awake, which ends in Refresh; generated is set when the page is
// first hidden.
void LevelPage::OnShow() {
    if (generated) Refresh();
}
void LevelPage::Refresh() {
    LogInfo(Format("{}", App::maxLevel));
    for (auto& one : List(layout->children())) {
        const auto level = ToInteger(one->name());
        // Children whose names are no number are passed over.
        if (!level) continue;
        one->Find("Pass")->object->SetActive(App::passLv.Contains(int(*level)));
        // Every fourth level is marked: 3, 7 and 11, which are labelled 4, 8 and 12.
        one->Find("Boss")->object->SetActive(*level % 4 == 3);
    }
    if (const auto current = layout->Find(Format("{}", App::currentLevel))) {
        sword->SetParent(current, false);
        sword->localPosition({0, -50, 0});
    }
}

void ResultPage::Awake() {
    for (auto& button : {restartBtn, backBtn, nextBtn}) button->onClick.Add(BuildAgain);
}
void ResultPage::OnShow() {
    // Taken before App::GameOver runs; the rest of the page goes by this copy.
    isWin = App::winMark;
    App::GameOver();
    winTitle->SetActive(isWin);
    defeatTitle->SetActive(!isWin);
    restartBtn->object->SetActive(!isWin);
    nextBtn->object->SetActive(isWin);
    backBtn->object->SetActive(true);
    if (!isWin) return;
    winTitle->transform->Find("Firework")->GetComponent<Animator>()->Play("fireworks");
    PlaySound("Win");
    // Showing the page again for the same level doesn't add it twice.
    if (!App::passLv.Contains(App::currentLevel)) App::passLv.Add(App::currentLevel);
}

void AudioManager::Awake() {
    for (auto& source : object->GetComponentsInChildren<AudioSource>(true)) dic[source->name()] = source;
    App::CountIn();
}
// An unknown name is silently ignored. The volume is read at each call, so a change of
// effectVolume counts from the next sound on, and a sound still playing starts again from its
// beginning.
void AudioManager::Play(const std::string& name) {
    const auto sound = dic.find(name);
    if (sound == dic.end()) return;
    sound->second->volume = MiDrevantoEnter::effectVolume;
    sound->second->Stop();
    sound->second->Play();
}
void AudioManager::ClearAll() {
    for (auto& [name, source] : dic) source->Stop();
}

}
