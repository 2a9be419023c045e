#include "minigames/games/races_and_runners/celdomar/CeldomarEnter.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/celdomar/Player.h"
#include "minigames/games/races_and_runners/celdomar/Props.h"
#include "minigames/games/races_and_runners/celdomar/Views.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Celdomar::LayerDefine) { STATICS(LAYER_Default, LAYER_Tigger, LAYER_PLAYER, LAYER_OBSTACLE, LAYER_COLLECTABLE) }
DESCRIBE(Celdomar::StaticPool, starter::TableHolder) { FIELDS(mLevelObj) }
DESCRIBE(Celdomar::lvInfo, kits::lvInfo) { FIELDS(t_Int1, t_Float1) }
DESCRIBE(Celdomar::LvList) { FIELDS(mLvInfo) }
static const auto& loadManager = kits::CarryClass(classOf<kits::LoadManager>, "Celdomar.LoadManager");
DESCRIBE(Celdomar::GameState) { VALUES(Ready, Playing, Resault) }
DESCRIBE(Celdomar::LevelEnter, kits::LevelLoader) {
    FIELDS(mHpTipMgr, mHpBar)
    STATE(mGameState, curLv, mLvList)
    METHODS(Init, Settlement, GotoResault)
}
DESCRIBE(Celdomar::CeldomarEnter, kits::LevelFileEntry) { VIEWS(Instance, curLevelEnter) }

namespace Celdomar {

constexpr const char* Components = "dezororevo/celdomar/prefab/levelcomponents/";

int LayerDefine::LAYER_Default = LayerByName("Default"), LayerDefine::LAYER_Tigger = LayerByName("L12"),
    LayerDefine::LAYER_PLAYER = LayerByName("L13"), LayerDefine::LAYER_OBSTACLE = LayerByName("L14"),
    LayerDefine::LAYER_COLLECTABLE = LayerByName("L15");

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void CeldomarEnter::Open(int level, tq::Loader load, tq::Messager report) {
    using L = LayerDefine;
    LevelFileEntry::Open(level, std::move(load), std::move(report));
    // The runner meets ground, props and the blocks beside the track; nothing else meets anything.
    const int layers[] = {L::LAYER_Default, L::LAYER_Tigger, L::LAYER_PLAYER, L::LAYER_OBSTACLE, L::LAYER_COLLECTABLE};
    for (int a : layers)
        for (int b : layers) Physics::IgnoreLayerCollision(a, b);
    for (int met : {L::LAYER_Default, L::LAYER_Tigger, L::LAYER_COLLECTABLE}) Physics::IgnoreLayerCollision(L::LAYER_PLAYER, met, false);
    RenderSettings::ambientLight = {0.637597f, 0.637597f, 0.637597f};
    RenderSettings::reflectionIntensity = 0.218f;
    RenderSettings::fog = false;
    RenderSettings::fogColor = {0.2431373f, 0.7764707f, 1};
    RenderSettings::fogMode = FogMode::Linear;
    RenderSettings::fogStartDistance = 15;
    RenderSettings::fogEndDistance = 30;
    RenderSettings::haloStrength = 0.5f;
    RenderSettings::flareFadeSpeed = 3;
    RenderSettings::flareStrength = 1;
    LoadRoot(Format("{}minigame.prefab", Components));
}

// ---- building ------------------------------------------------------------------------------------------------------------------

void LevelEnter::StartLoad(int levelId) {
    curLv = levelId;
    LoadLevel(CeldomarEnter::Instance(), Format("{}lv{}.json", Components, levelId));
}

// Where a piece of the track is missing, the run would never end.
void LevelEnter::OnLoaded() {
    if (!Complete()) return;
    if (!StaticPool::Get<LevelStatic>()->GetByKey(curLv)) return CeldomarEnter::Instance()->NoSuchLevel();
    Init();
    CeldomarEnter::Instance()->SetStatePlaying();
}

Ref<Player> LevelEnter::Runner() const { return transform->Find("Player")->GetComponent<Player>(); }
Ref<BattleView> LevelEnter::View() const { return Hud()->GetComponent<BattleView>(); }

void LevelEnter::Init() {
    for (auto& info : mLvList.mLvInfo) {
        auto piece = Place(info);
        piece->transform->eulerAngles(info.mRotation);
        piece->transform->localScale(info.mSacle);
        auto prop = piece->GetComponent<BaseProp>();
        if (!prop) continue;
        prop->FirstInit(info.mPosition, info.mRotation, info.mSacle, info.t_Int1, info.t_Float1);
        prop->ReSet();
    }
    Runner()->Init();
    GetReady();
    isBuilt = true;
}

void LevelEnter::GetReady() {
    mGameState = GameState::Ready;
    View()->ShowLv(curLv);
    View()->ShowTip();
    GameCamera()->enabled(true);
    transform->Find("UICamera")->GetComponent<Camera>()->enabled(true);
}

void LevelEnter::GameReSet() {
    for (auto& piece : transform->children())
        if (auto prop = piece->GetComponent<BaseProp>()) prop->ReSet();
    Runner()->ReSet();
    GetReady();
}

// ---- the run -------------------------------------------------------------------------------------------------------------------

void LevelEnter::Update() {
    LevelFile::Update();
    if (!isBuilt || mGameState != GameState::Ready || !Input::ButtonDown() || IsPointerOverUI()) return;
    mGameState = GameState::Playing;
    Runner()->startRun();
    View()->HideTip();
}

void LevelEnter::Settlement(bool isWin, bool isZhuDong) {
    if (!isZhuDong && mGameState != GameState::Playing) return;
    mGameState = GameState::Resault;
    GotoResault(isWin, isZhuDong);
}

void LevelEnter::GotoResault(bool isWin, bool isZhuDong) {
    if (isZhuDong) return;
    if (isWin) {
        SoundManager::Instance->PlayWin();
        CeldomarEnter::Instance()->Success();
    } else {
        SoundManager::Instance->PlayLose();
        CeldomarEnter::Instance()->Fail();
    }
}

void LevelEnter::GameFail() {
    if (std::exchange(mGameState, GameState::Resault) != GameState::Resault) Runner()->Stop();
}

}
