/*
 * Keeps lives, gems and stars in the preferences and gives lives back with time. InitScript::Awake
 * copies the stored values into statics and LIFESAddCounter counts on from these, so Awake has to
 * run before the counter is enabled. LevelEditorBase::THIS must be set earlier still, as the cap
 * comes from it. AddLife and SetGems store at once; the timer and the exit time are stored when
 * the counter is disabled or the application pauses.
 */
#include "minigames/games/casual/nibbowen/InitScript.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "minigames/games/casual/nibbowen/LevelData.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"

DESCRIBE(NibbowenEnter::InitScript, engine::Component) {
    STATICS(Instance, Lifes, CapOfLife, Gems, RestLifeTimer, DateOfExit, openLevel)
    METHODS(AddLife, SpendLife, GetLife, RestoreLifes, SetGems, AddGems, SpendGems, LoadLevelStarsCount, SaveLevelStarsCount)
}
DESCRIBE(NibbowenEnter::LIFESAddCounter, engine::Component) {
    FIELDS(text)
    STATICS(TimeLeft)
}

namespace NibbowenEnter {

// Level 7 gives "Level.007.StarsCount".
static std::string StarsKey(int level) { return Fill("Level.{0:000}.StarsCount", level); }

void InitScript::Awake() {
    Instance = Ref(this);
    auto catalogue = LevelEditorBase::THIS;
    CapOfLife = catalogue->CapOfLife;
    if (Preferences::GetInt("Lauched") == 0) {
        Preferences::SetInt("Lauched", 1);
        Preferences::SetInt("Lifes", CapOfLife);
        Preferences::SetInt("Gems", catalogue->FirstGems);
        Preferences::SetFloat("Music", 1);
        Preferences::SetInt("Sound", 1);
        Preferences::FlushSoon();
    }
    Lifes = Preferences::GetInt("Lifes");
    Gems = Preferences::GetInt("Gems");
    RestLifeTimer = Preferences::GetFloat("RestLifeTimer");
    DateOfExit = Preferences::GetText("DateOfExit");
    openLevel = Preferences::GetInt("OpenLevel");
}

void InitScript::UseVolumes() {
    auto entry = NibbowenEnter::Instance();
    if (entry->MusicObject) entry->MusicObject->GetComponent<AudioSource>()->volume = Preferences::GetFloat("Music");
    if (entry->SoundObject) entry->SoundObject->GetComponent<AudioSource>()->volume = float(Preferences::GetInt("Sound"));
}

void InitScript::AddLife(int n) {
    // The sum is made in 64 bits, so a large n can't overflow before the clamp. With a cap of 5, 3
    // lives and 5 more give 5, and spending one at 0 leaves 0.
    Lifes = int(std::clamp<int64_t>(int64_t(Lifes) + n, 0, CapOfLife));
    Preferences::SetInt("Lifes", Lifes);
}
void InitScript::SetGems(int n) {
    Gems = std::max(n, 0);
    Preferences::SetInt("Gems", Gems);
}

int InitScript::LoadLevelStarsCount(int level) const { return Preferences::GetInt(StarsKey(level)); }
void InitScript::SaveLevelStarsCount(int level, int stars) { Preferences::SetInt(StarsKey(level), stars); }

// ---- time ----------------------------------------------------------------------------------------------------------------------------

void LIFESAddCounter::OnEnable() {
    if (auto left = Date::Parse(InitScript::DateOfExit)) Pass(double(Date::Now().localMilliseconds() - left->localMilliseconds()) / 1000);
}
void LIFESAddCounter::OnDisable() {
    InitScript::DateOfExit = Date::Now().Text();
    Preferences::SetText("DateOfExit", InitScript::DateOfExit);
    Preferences::SetFloat("RestLifeTimer", InitScript::RestLifeTimer);
}

void LIFESAddCounter::Pass(double seconds) {
    auto catalogue = LevelEditorBase::THIS;
    auto store = InitScript::Instance;
    // At least one second, or a zero setting would let the loop hand out lives without using up
    // time.
    const double each = std::max(catalogue->TotalTimeForRestLifeMin * 60. + catalogue->TotalTimeForRestLifeSec, 1.);
    const bool missing = store->GetLife() < InitScript::CapOfLife;
    double left = (InitScript::RestLifeTimer > 0 ? InitScript::RestLifeTimer : each) - std::max(seconds, 0.);
    // With 960 s for a life, 100 s on the timer and 1100 s gone, left starts at −1000; two lives
    // bring it to −40 and then to 920. At the cap the loop stops early, and the next line cuts a
    // negative rest to 0.
    for (; left <= 0 && store->GetLife() < InitScript::CapOfLife; left += each) store->AddLife(1);
    TimeLeft = InitScript::RestLifeTimer = missing ? float(std::max(left, 0.)) : 0;
    const int whole = int(TimeLeft);
    // 920 s shows as 15:20, and 3725 s as 01:02:05.
    text->text(!missing       ? ""
               : whole < 3600 ? Fill("{0:00}:{1:00}", whole / 60, whole % 60)
                              : Fill("{0:00}:{1:00}:{2:00}", whole / 3600, whole / 60 % 60, whole % 60));
}

}
