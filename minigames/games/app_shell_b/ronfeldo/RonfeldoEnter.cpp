#include "minigames/games/app_shell_b/ronfeldo/RonfeldoEnter.h"
#include "engine/device/app.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/CameraMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/PlayerMgr.h"
#include "minigames/host/language/TinyLang.h"
#include "minigames/kits/shell_b/Tables.h"

DESCRIBE(RonfeldoEnter::ParticleType) { VALUES(None, Drop_Water, Hit, Shoot, Glass, Explosion) }
DESCRIBE(RonfeldoEnter::RefChance) { FIELDS(ChangeID, Change, Level, Heigh, PowerMul) }
DESCRIBE(RonfeldoEnter::RonfeldoEnter, tessaly::Entry) {
    STATICS(effectVolume)
    VIEWS(Instance)
}
DESCRIBE(RonfeldoEnter::CurrencyMgr, tessaly::LongCurrency) {}
DESCRIBE(RonfeldoEnter::Launch, tessaly::Launch) { FIELDS(pao, change) }

namespace RonfeldoEnter {

Shell shell({.space = "RonfeldoEnter",
             .managers = In<BattleMgr, CameraMgr, CurrencyMgr, PlayerMgr, LevelMgr>(),
             .savePrefix = "RonfeldoEnter",
             .refData = "dezororevo/ronfeldo/art/refdata/{0}.txt",
             .carries = {{classOf<AnimText>, "AnimText"},
                         {classOf<BigNumAnimText>, "BigNumAnimText"},
                         {classOf<RecycleParticle>, "RecycleParticle"}}});

void RonfeldoEnter::Prepare() {
    using TinyStaticData::TinyLang;
    RenderSettings::ambientIntensity = 1.5f;
    TinyLang::Init();
    Load<TextAsset>(TinyLang::GetAbPath("ronfeldo"), [](Ref<TextAsset> texts) { TinyLang::ParserLangText(texts->text); });
}

void Launch::Awake() {
    tessaly::Launch::Awake();
    Time::targetFrameRate(60);
    Input::multiTouch(false);
    App::neverSleep(true);
}
void Launch::Start() {
    pao->volume = RonfeldoEnter::effectVolume;
    tessaly::Launch::Start();
}
Routine Launch::LoadTables() {
    LogInfo("RefDataMgr Init Start!!!");
    RefTable<RefChance>::Load(change);
    LogInfo("RefDataMgr Init End!!!");
    co_return;
}

void Launch::Update() {
    if (!isInit || BattleMgr::Instance()->state != BattleState::Game) return;
    PlayerMgr::Instance()->Update();
    CameraMgr::Instance()->Update();
}
void Launch::StartBattle() { BattleMgr::Instance()->StartBattle(); }
void Launch::EndPlay() { BattleMgr::Instance()->EndPlay(); }

}
