/*
 * Brings the game up in stages and ties it to the host. Open loads the root, then the texts, and
 * then starts Main, which asks for hero and boss side by side; App::Init follows once both are
 * there. A run's outcome travels back through App::Finish and App::Fail, which look up the named
 * actions that Open passed in.
 */
#include "minigames/games/races_and_runners/midrevanto/MiDrevantoEnter.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"

using namespace engine;

DESCRIBE(MiDrevanto::MiDrevantoEnter, kits::LoggingEntry) {
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance)
    METHODS(Finish, SetPlayingState, OnLoadedAll)
}
DESCRIBE(MiDrevanto::LevelEnter, Component) {
    FIELDS(bgm)
    METHODS(Init)
}
DESCRIBE(MiDrevanto::Main, Component) {
    FIELDS(viewMgr, directionalLight, enemies, obstacles, props, ground, terrains, hitEffects, ending, mainCamera, canvas, rainbow,
           audioManager)
    STATE(player, bosses, boss, loader, loadedAllCb, levelId, hasLoadedHero, hasLoadedBoss)
    METHODS(Init, LoadHero, LoadBoss, CheckHasLoadedAll, RestartGame, SetRainbow)
}

namespace MiDrevanto {

using TinyStaticData::TinyLang;

void MiDrevantoEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    AtSessionEnd(App::Forget);
    LoadTemplate("dezororevo/midrevanto/prefab/midrevantoroot.prefab", [this](auto root) {
        gameObj = Instantiate(root);
        KeepAcrossScenes(gameObj);
        gameObj->GetComponent<LevelEnter>()->Init();
        TinyLang::Init();
        // The texts have to be parsed before Main::Init, whose first step already looks one up for
        // the rainbow.
        Load<TextAsset>(TinyLang::GetAbPath("midrevanto"), [this](auto texts) {
            TinyLang::ParserLangText(texts->text);
            const auto main = gameObj->GetComponentInChildren<Main>();
            // LevelData refuses to load anything without a loader, so it gets one before Main
            // starts.
            main->GetComponent<LevelData>()->loader = loader;
            // Main counts levels from 0, so level 1 is passed on as 0.
            main->Init(levelId - 1, loader, {this, &MiDrevantoEnter::OnLoadedAll},
                       {{"Finish", {this, &MiDrevantoEnter::Finish}}, {"Fail", [this] { Fail(); }}});
        });
    });
}

// With the level set up, the run is begun anew on the objects that are there; before that the
// loading itself starts over.
void MiDrevantoEnter::Reset() {
    if (App::initedLevel) {
        LogInfo("Reset");
        BeginRun();
        App::main->GetComponent<Main>()->RestartGame();
    } else LoggingEntry::Reset();  // from the start of its loading
}

void MiDrevantoEnter::EndPlay() {
    if (App::hero) App::hero->EndRun();
}

void MiDrevantoEnter::SetPlayingState() {
    LogInfo("设置PLAYING游戏状态");
    Plays();
}

void LevelEnter::Init() { bgm->volume = MiDrevantoEnter::bgmVolume; }

void Main::Init(int level, tq::Loader load, Callback<void()> cb, const kits::ActionTable& tables) {
    SetRainbow(TinyLang::Get(30510001));
    levelId = level;
    loader = std::move(load);
    loadedAllCb = std::move(cb);
    // The table is captured by value: the one passed in is a temporary of Open's call and is gone
    // by the time a run ends.
    App::Finish = [tables] { kits::RunAction(tables, "Finish"); };
    App::Fail = [tables] { kits::RunAction(tables, "Fail"); };
    LoadHero();
    LoadBoss();
}

void Main::LoadHero() {
    LoadBy<Template>(loader, "dezororevo/midrevanto/prefab/hero.prefab", [self = Ref(this)](auto hero) {
        self->player = Instantiate(hero, self->transform);
        // The camera is bound to a point inside the hero, so this has to wait until the hero has
        // been instantiated.
        self->mainCamera->GetComponentInParent<CameraBox>()->Init(self->player->transform->Find("CameraPoint"));
        self->hasLoadedHero = true;
        self->CheckHasLoadedAll();
    });
}
void Main::LoadBoss() {
    LoadBy<Template>(loader, "dezororevo/midrevanto/prefab/boss.prefab", [self = Ref(this)](auto boss) {
        self->bosses = Instantiate(boss, self->transform);
        self->boss = self->bosses->transform->Find("MonsterBoss")->object;
        self->hasLoadedBoss = true;
        self->CheckHasLoadedAll();
    });
}
// Both loads end here, in whichever order they come; the first finds the other flag unset and
// returns, the second goes on.
void Main::CheckHasLoadedAll() {
    if (!hasLoadedHero || !hasLoadedBoss) return;
    // The callback runs before App::Init, so it can't count on anything that App::Init sets up.
    loadedAllCb.Try();
    App::Init(Ref(this));
}

// Once the game is under way the hero handles the retry. Before that the sounds are stopped, the
// scene is built and the camera put back, in this order.
void Main::RestartGame() {
    if (App::initedGame) return App::hero->OnRetry();
    if (App::audioManager) App::audioManager->ClearAll();
    App::InitScene();
    App::mainCameraScript->Reset();
}

void Main::SetRainbow(const std::string& format) {
    // Each text's object name is the value it shows: with the format "x{0}", one named 5 reads x5.
    // Renaming such an object changes what is displayed.
    for (auto& text : rainbow->GetComponentsInChildren<Text>(true)) text->text(Replace(format, "{0}", text->name()));
}

}
