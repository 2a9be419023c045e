/*
 * Drives a level from loading to its end and supplies its settings, colours and screen. Level
 * tables are read once the game is initialised; LoadLevel then writes a row and a colour pair into
 * the level template, and GenLevel instantiates that template and waits for its first part.
 * ShowLevel fills the top bar and may show a hint. The order is fixed: tables, then template, then
 * instance.
 */
#include "minigames/games/component_games/jessmor/ProgressMgr.h"
#include "engine/draw/lighting.h"
#include "engine/ui/graphic.h"
#include "framework/core/GameSchemeProxy.h"

DESCRIBE(DezoroRevo::Jessmor::ProgressMgr, trelm::ProgressMgr) {}
DESCRIBE(DezoroRevo::Jessmor::ConfigMgr, trelm::ConfigMgr) {
    FIELDS(ballDrag1, ballDrag2, ballFireForce, balMaxFire, ballBounceForce, heartSize, ballGravity, holeAreaGravity, holeEdgeGravity)
    FIELDS(holeEdgeAcc, levelPartHeight, maxLevel, levelConfigs, levelCfgTextArr)
}
DESCRIBE(DezoroRevo::Jessmor::JessmorLevelMgr, trelm::TrelmMonoSingleton) {
    FIELDS(levelParts, curLevelPrefab, curLevel, bgPartPrefab)
    METHODS(LoadLevel, GenLevel)
}
DESCRIBE(DezoroRevo::Jessmor::JessmorColorMgr, trelm::TrelmMonoSingleton) {
    FIELDS(colorPairs)
    METHODS(GetColorPair, ColorToEmission)
}
DESCRIBE(DezoroRevo::Jessmor::JessmorLevelPartSlotUI, trelm::TrelmMono) { FIELDS(img) }
DESCRIBE(DezoroRevo::Jessmor::UIMgr, trelm::UIMgr) {
    FIELDS(slotUIs, thisLevelIndexText, nextLevelIndexText, popText)
    METHODS(ShowUI, ShowInfo)
}

namespace DezoroRevo::Jessmor {

// ---- the flow --------------------------------------------------------------------------------------------------------------------

void ProgressMgr::SetUpScene() {
    trelm::ProgressMgr::SetUpScene();
    RenderSettings::ambientLight = {0.37f, 0.37f, 0.37f};
    QualitySettings::pixelLightCount = 2;
    QualitySettings::shadows = ShadowQuality::All;
    QualitySettings::shadowResolution = ShadowResolution::VeryHigh;
}

void ProgressMgr::SePhy2DCollisionMask() {
    // The collision object handed to a handler is reused for later callbacks, so handlers must not
    // keep it.
    Physics::reuseCollisionCallbacks = true;
    trelm::ProgressMgr::SePhy2DCollisionMask();
}

Routine ProgressMgr::Load() {
    co_await NextFrame();
    GetMgr<JessmorLevelMgr>()->LoadLevel(hub()->levelIndex);
    Tell("LoadLevel");
    FireLoaded();
}

Routine ProgressMgr::GenLevel() { return GetMgr<JessmorLevelMgr>()->GenLevel(hub()->levelIndex); }
Routine ProgressMgr::InitLevel() { co_await NextFrame(); }

Routine ProgressMgr::ShowLevel() {
    constexpr int Hints[] = {300103, 300102, 300104};  // of the first levels
    co_await NextFrame();
    const auto level = GetMgr<JessmorLevelMgr>()->curLevel;
    level->ShowProgress(level->partIndex);
    // Levels 1 to 3 use hints 0 to 2 and other levels show none; a text that is not found becomes
    // an empty hint.
    if (const int n = hub()->levelIndex; n >= 1 && n <= std::ssize(Hints))
        GetMgr<UIMgr>()->ShowInfo(Dravo::Common::GameSchemeProxy::Lang::Get(Hints[n - 1]).value_or(""), 5, 0.25f);
}

Routine ProgressMgr::LeaveRun() {
    co_await NextFrame();
    // Waiting goes on from where the timer stands: at 0.4 it lasts 0.6 more, at 1 or above only
    // the one frame has passed.
    for (; inGameTiemr < 1; inGameTiemr += Time::frameTime()) co_await NextFrame();
}

void ProgressMgr::FireFailRun() {
    PlaySound("Fail");
    trelm::ProgressMgr::FireFailRun();
}

// ---- levels ----------------------------------------------------------------------------------------------------------------------

void ConfigMgr::Start() {
    ReadPlayerConfig();
    // Until this callback has run levelConfigs is empty, and LoadLevel would throw.
    WhenGameInited([this] { ReadLevels(); });
}

void ConfigMgr::ReadLevels() {
    levelConfigs.clear();
    for (auto& file : levelCfgTextArr) {
        if (!file) continue;
        JessmorLevelConfig level;
        // Each row gives one part key from its first column. A missing file adds no level, so the
        // files after it get lower numbers.
        for (auto& row : ConvertCSVtoDataTable(file->text).rows) level.fragmentIndex.Add(WholeNumber(row[0]));
        levelConfigs.Add(level);
    }
}

void JessmorLevelMgr::LoadLevel(int index) {
    LogInfo(Format("load level : {}", index));
    auto& levels = GetMgr<ConfigMgr>()->levelConfigs;
    if (index < 0 || index >= levels.count() || !curLevelPrefab) throw Error(Format("not such level : {}", index));
    // The template is changed, not a live level, so this must come before GenLevel, which uses its
    // own index only in the error text.
    curLevelPrefab->levelConfig = levels[index];
    curLevelPrefab->colorPair = GetMgr<JessmorColorMgr>()->GetColorPair(GetMgr<ProgressMgr>()->isTesting ? -1 : index);
}

Routine JessmorLevelMgr::GenLevel(int index) {
    if (curLevel) Destroy(std::exchange(curLevel, nullptr)->object);
    if (!curLevelPrefab) throw Error(Format("not such level : {}", index));
    curLevel = Instantiate(curLevelPrefab, hub()->transform);
    curLevel->object->SetActive(true);  // its parts measure themselves when they wake
    curLevel->Gen();
    co_await curLevel->Init();
}

void JessmorLevelMgr::OnDestroy() {
    TrelmMonoSingleton::OnDestroy();
    if (curLevel) Destroy(curLevel->object);
}

JessmorColorPair JessmorColorMgr::GetColorPair(int index) const {
    if (colorPairs.empty()) throw Error("there are no colours for a level");
    // Index 0 and the -1 of a test run draw at random, so the first pair is never chosen by its
    // number.
    if (index < 1) return colorPairs[Random::Range(0, colorPairs.count())];
    if (index < colorPairs.count()) return colorPairs[index];
    // Levels beyond the list get a draw seeded by their number, so level 7 with five pairs looks
    // the same each time. Saving and restoring the generator keeps that seed from fixing later
    // random draws.
    const auto shared = Random::Save();
    Random::Seed(index);
    const int chosen = Random::Range(0, colorPairs.count());
    Random::Restore(shared);
    return colorPairs[chosen];
}

Color JessmorColorMgr::ColorToEmission(Color color, float hueOffset) {
    float hue, saturation, value;
    color.ToHSV(hue, saturation, value);
    // Repeat wraps the hue: 0.9 plus 0.15 becomes 0.05. Cutting saturation and value to a third
    // keeps the glow pale and dim.
    return Color::FromHSV(Repeat(hue + hueOffset, 1), saturation / 3, value / 3);
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

void UIMgr::Start() {
    screenCanvas->transform->Find("Top")->object->SetActive(false);
    trelm::UIMgr::Start();
}

void UIMgr::ShowUI(int thisLevelIndex, int nextLevelIndex, int maxPartIndex, int curPartIndex) {
    screenCanvas->transform->Find("Top")->object->SetActive(true);
    for (int i = 0; i < slotUIs.count(); ++i) {
        // With 4 and 2, slots 0 to 4 are shown and the images of 0 and 1 are on. Parts beyond the
        // number of slots get no mark.
        slotUIs[i]->object->SetActive(i <= maxPartIndex);
        slotUIs[i]->img->enabled(i < curPartIndex);
    }
    thisLevelIndexText->enabled(thisLevelIndex >= 0);
    thisLevelIndexText->text(std::to_string(thisLevelIndex));
    nextLevelIndexText->text(nextLevelIndex > GetMgr<ConfigMgr>()->maxLevel ? "Max" : std::to_string(nextLevelIndex));
}

void UIMgr::ShowInfo(const std::string& content, float duration, float fadeDuration) {
    popText->text(content);
    popText->alpha(0);
    // The earlier hint's sequence is ended first, or two fades would set the same alpha. A
    // duration of 5 with fades of 0.25 takes 5.5 in all.
    t.Kill();
    t = Tweens::Sequence()
            .Append(Tweens::FadeTo(popText, 1, fadeDuration))
            .AppendInterval(duration)
            .Append(Tweens::FadeTo(popText, 0, fadeDuration))
            .SetTarget(popText);
}

}
