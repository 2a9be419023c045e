#include "minigames/games/aim_and_shoot/silvanok/SilvanokEnter.h"
#include "minigames/games/aim_and_shoot/silvanok/GameManager.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Silvanok::SilvanokEnter, kits::LoggingEntry) {
    STATE(btnLables)
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Silvanok::SilvanokLevelEnter, kits::ResultRelay) {
    ORDER(-1)  // it renews the lists that the spawners fill
    FIELDS(fanhuibtn, chongzhibtn, levetex, playermo, renzhimo, jianshoumo, dajianshoumo, jinzhanmo, jinzhanbossmo, xianjingmo, bombBoxmo,
           jiantoumo, jiantoumoai, yudio)
    METHODS(Fanhui, Chongzhi, CloseLeve)
}
DESCRIBE(Silvanok::SoundManager, kits::SoundPlayer) { METHODS(OverOver, OverOver2) }

namespace Silvanok {

using TinyStaticData::TinyLang;

static std::string PathOf(const std::string& part) { return "dezororevo/silvanok/prefab/levelcomponents/" + part + ".prefab"; }

void SilvanokEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    auto row = LevelData::Find(level);
    if (!row) return NoSuchLevel();
    Game().leveNum = level;
    Game().jiannum = row->AttackNum;
    AtSessionEnd([] { Game() = {}; });
    LogInfo(Format("{}:----------------", level));
    TinyLang::Load(loader, "silvanok", [this](auto) { LoadLevel(); });
}

void SilvanokEnter::LoadLevel() {
    LoadTemplate(PathOf("minigame"), [this](auto root) {
        gameObj = Instantiate(root);
        LoadTemplate(PathOf(Format("xcj{}", levelId)), [this](auto level) {
            btnLables = kits::NamedActions(this, [this] { Finish(); });
            Game().leveinter->Init(levelId, btnLables, level);
            Plays();
        });
    });
}

void SilvanokEnter::Reset() {
    LoggingEntry::Reset();
    LogInfo("点击了充值：");
}

void SilvanokEnter::EndPlay() { Game().gametype = false; }

void SilvanokLevelEnter::Awake() {
    KeepAcrossScenes(object);
    Game().leveinter = this;
}

void SilvanokLevelEnter::Start() {
    Game().StarGame();
    Game().gametype = !SilvanokEnter::Instance()->finished();
    fanhuibtn->onClick.Add({this, &SilvanokLevelEnter::Fanhui});
    chongzhibtn->onClick.Add({this, &SilvanokLevelEnter::Chongzhi});
}

void SilvanokLevelEnter::Init(int levelId, const kits::ActionTable& actions, Ref<Template> levelObject) {
    yudio->volume = SilvanokEnter::bgmVolume;
    zidian = actions;
    levetex->text(Format("{} {}", TinyLang::Get(19810001), levelId));
    Instantiate(levelObject, transform);
}

void SilvanokLevelEnter::Fanhui() {
    if (!Game().gametype) return;
    Play(SoundType::Btn, transform);
    LogInfo("点击了返回：");
    kits::RunAction(zidian, "Close");
}
void SilvanokLevelEnter::Chongzhi() {
    if (!Game().gametype) return;
    Play(SoundType::Btn, transform);
    kits::RunAction(zidian, "Reset");
}

void SoundManager::OverOver2() { Game().JudgeEnd2(); }

}
