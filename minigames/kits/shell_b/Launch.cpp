#include "minigames/kits/shell_b/Launch.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"

DESCRIBE(tessaly::Entry, tq::GameEntry) {
    STATE(levelGO, poolGO)
    ALIAS(levelID, levelId)
    METHODS(Finish)
}
DESCRIBE(tessaly::Launch, engine::Component) { STATE(isInit) }
DESCRIBE(tessaly::CoDelegator, engine::Component) {}
DESCRIBE(tessaly::SoundMgr, engine::Component) {
    FIELDS(soundSource, bgSource, playCD)
    METHODS(PlayMusic, GetMusicLength, PlaySound, SetMusicVol, SetSoundVol)
}

namespace tessaly {

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void Entry::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    tellsEach = !copy().reportsOnce;
    copy().entry = Ref(this);
    if (!HasLevel()) return NoSuchLevel();
    Prepare();
    const auto path = LevelPath();
    if (path.empty()) return LoadRoot();
    LoadTemplate(path, [this](Ref<Template> level) {
        levelGO = Instantiate(level);
        levelGO->SetActive(false);
        KeepAcrossScenes(levelGO);
        LoadRoot();
    });
}

void Entry::LoadRoot() {
    const std::string game = Lower(copy().space.substr(0, copy().space.rfind("Enter")));
    LoadTemplate("dezororevo/" + game + "/prefab/levelcomponents/minigame.prefab", [this](Ref<Template> root) {
        BuildLevel(root);
        if (!gameObj) return;
        KeepAcrossScenes(gameObj);
        if (const auto pool = gameObj->transform->Find("Pool")) poolGO = pool->object;
    });
}

void Entry::Reset() {
    if (!open()) return;
    LogInfo("Reset");
    if (!copy().launch || !copy().launch->isInit) return GameEntry::Reset();
    BeginRun();
    copy().windows.EndAnimations();  // killed, they would leave a window half open
    KillTweens(true);
    copy().StopAllCoroutine();
    RestartGame();
}
void Entry::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
}
void Entry::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
}

void Entry::Finish() {
    if (!finished() || lastWon) Report(true, "Finish");  // a failed level can't be won
}
void Entry::EndPlay() {
    if (copy().launch) copy().launch->EndPlay();
}
List<Value> Entry::FinishValues(bool won) const { return {won, won ? 100 : 0}; }

void Entry::Close() {
    if (open()) LogInfo("Close");
    GameEntry::Close();
}
void Entry::TearDown() {
    if (copy().launch) copy().launch->Clear();
    DestroyNow(std::exchange(levelGO, nullptr));
    GameEntry::TearDown();
    copy().Forget();
}

// ---- the launcher --------------------------------------------------------------------------------------------------------------

void Launch::Awake() {
    if (copy().launch) {
        LogWarning("has instance destory " + ShortName(type()));
        return DestroyNow(object);
    }
    LogInfo(" Launch Awake Begin......");
    if (!copy().greeting.empty()) LogInfo(copy().greeting);
    copy().launch = Ref(this);
    object->NeedComponent<CoDelegator>();
    if (!GetComponent<SoundMgr>()) object->AddComponent(*FindClass(copy().space + ".SoundMgr"));  // by the game's name for it
}
void Launch::Start() { copy().Coroutine(InitClient()); }

Routine Launch::InitClient() {
    auto& shell = copy();
    if (shell.showsLoading) {
        shell.states.SwitchState(GameState::Loading);
        co_await LoadTables();
    }
    if (shell.entry->finished()) co_return;  // the host has failed it meanwhile
    shell.pool.Init();
    for (auto manager : shell.managers) manager()->Init();
    shell.states.SwitchState(GameState::Main);
    isInit = true;
}

void Launch::Clear() {
    auto& shell = copy();
    isInit = false;
    shell.StopAllCoroutine();
    StopAllRoutines();
    shell.pool.Clear();
    for (auto manager : shell.clears.empty() ? shell.managers : shell.clears) {
        Guarded("clearing " + shell.space, [&] { manager()->Clear(); });
        shell.UnregisterAll(manager().get());
    }
    shell.ShowHostsView();
    shell.windows.Clear();
    shell.states.Clear();
    shell.entry->KillTweens();
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void SoundMgr::Start() {
    auto add = [&](const char* name) {
        auto source = CreateObject(name, transform)->AddComponent<AudioSource>();
        source->playOnEnable = false;
        return source;
    };
    if (!bgSource) {
        bgSource = add("musicBg");
        bgSource->loop = true;
    }
    if (!soundSource) soundSource = add("soundGo");
}

// The launcher knows whose it is: without one in the template, a SoundMgr is of the kit's class.
Ref<AudioClip> SoundMgr::Clip(const std::string& name) const { return Shell::Of(*GetComponent<Launch>()).assets.Load_Music(name); }

void SoundMgr::PlayMusic(const std::string& name) {
    const auto clip = Clip(name);
    if (!clip) return;
    bgSource->clip(clip);
    bgSource->Play();
}
float SoundMgr::GetMusicLength() const { return bgSource && bgSource->clip() ? bgSource->clip()->length() : 0; }

void SoundMgr::PlaySound(const std::string& name) {
    const auto last = playRecord.find(name);
    if (last != playRecord.end() && Time::playTime() - last->second < playCD) return;
    playRecord[name] = Time::playTime();
    if (const auto clip = Clip(name)) soundSource->PlayOnce(clip);
}

void SoundMgr::SetMusicVol(float vol, bool close) { bgSource->volume = close ? 0 : vol; }
void SoundMgr::SetSoundVol(float vol, bool close) { soundSource->volume = close ? 0 : vol; }

}
