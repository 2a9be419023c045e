/*
 * Holds the state of a match and the level's shared resources. Init resets the match and fits the
 * camera to the screen; EnemyBehaviour registers its fighter afterwards. GameWin and GameFail both
 * go through OnGameBackEvent, which sets Over, and then report by AmbroskEnter. ResBehaviour
 * brings camera, music and pictures with the level and passes the pictures to
 * SpriteFactoryService.
 */
#include "minigames/games/aim_duel_arena/ambrosk/GameMgr.h"
#include "engine/draw/screen.h"
#include "minigames/games/aim_duel_arena/ambrosk/AmbroskEnter.h"
#include "minigames/games/aim_duel_arena/ambrosk/SoundMgr.h"
#include "minigames/games/aim_duel_arena/ambrosk/Thrower.h"
#include "minigames/games/aim_duel_arena/ambrosk/UIPanel.h"

DESCRIBE(Ambrosk::EGameState) { VALUES(Ready, Battle, Over) }
DESCRIBE(Ambrosk::GuideStep) { VALUES(None, Finder, Time) }
DESCRIBE(Ambrosk::GameMgr, engine::Object) {
    STATE(CurGameState, CurGuideStep, mPlayer, mEnemy, mCamera, mWeaponFxTime)
    VIEWS(Instance)
    METHODS(Init, GetScreenPoint, CheckGameResult, GameWin, GameFail, OnGameBackEvent, CleanGameObj, CleanData)
}
DESCRIBE(Ambrosk::StringToSpriteDictionary) {
    FIELDS(_Keys, _Values)
    VIEWS(Count)
    METHODS(OnAfterDeserialize, Set, ContainsKey, ContainsValue, TryGetValue, Clear, Keys, Values, AsDictionary)
    OVERLOAD(Get, const engine::Ref<engine::Sprite>&(const std::string&) const)
    OVERLOAD(Get, engine::Ref<engine::Sprite>(const std::string&, const engine::Ref<engine::Sprite>&) const)
    OVERLOAD(Add, void(const std::string&, const engine::Ref<engine::Sprite>&))
    OVERLOAD(Remove, bool(const std::string&))
}
DESCRIBE(Ambrosk::CrudReference, engine::Component) { FIELDS(PathToSprite) }
DESCRIBE(Ambrosk::SpriteFactoryService, engine::Object) {
    STATE(PathToUiSprite, CrudReference)
    VIEWS(Instance)
    METHODS(Get, GetDynamic)
}
DESCRIBE(Ambrosk::ResBehaviour, engine::Component) {
    FIELDS(camera, bgm, bg, CrudReference)
    STATICS(Instance)
    METHODS(SetBgScale, GetWorldPos)
}

namespace Ambrosk {

// The camera as the template sets it shows the towers on 9:16; a narrower screen sees more sky instead.
constexpr float UsualAspect = 0.5625f, UsualSize = 6.14f, LeastHalfWidth = 3.6f, LeastNarrowSize = 7;

void GameMgr::Init() {
    CurGameState = EGameState::Ready;
    CurGuideStep = GuideStep::None;
    // Must come before mCamera is set, as it clears it.
    CleanData();
    Const::RECOVER_JAVELIN_TIME = GlobalMgr::Instance()->GetJavelinTime();
    mCamera = ResBehaviour::Instance->camera;
    if (mCamera->aspect() >= UsualAspect) return;
    // At aspect 0.5 the size is 3.6 / 0.5 = 7.2, which keeps half the width at 3.6; at 0.54 the
    // quotient is 6.67 and the minimum of 7 holds. The background grows along, by 7.2 / 6.14 =
    // 1.17 in the first case.
    mCamera->orthographicSize = std::max(LeastNarrowSize, LeastHalfWidth / mCamera->aspect());
    ResBehaviour::Instance->SetBgScale(mCamera->orthographicSize / UsualSize);
    UIPanel::Instance->canvasTransScaler->match(0);
}

Vector3 GameMgr::GetScreenPoint(Vector3 worldPos) const {
    const Vector3 p = mCamera->WorldToScreenPoint(worldPos);
    // For a point behind the camera: (100, 50, -2) turns into (-100, -50, -2).
    return p.z < 0 ? Vector3(-p.x, -p.y, p.z) : p;
}

void GameMgr::GameWin() {
    if (CurGameState != EGameState::Battle) return;
    // Over is set before the host hears of the result, so a second one, even from inside Finish,
    // stops at the test above.
    OnGameBackEvent();
    SoundMgr::Instance->PlayGameSuccessEvent();
    AmbroskEnter::Instance()->Finish();
}
void GameMgr::GameFail() {
    if (CurGameState != EGameState::Battle) return;
    OnGameBackEvent();
    SoundMgr::Instance->PlayGameFailEvent();
    AmbroskEnter::Instance()->Fail();
}
// Doesn't ask for Battle, since AmbroskEnter::EndPlay calls it whatever the state; the panel may
// be missing then.
void GameMgr::OnGameBackEvent() {
    CurGameState = EGameState::Over;
    if (auto panel = UIPanel::Instance) panel->StopAnim();
}

void GameMgr::CleanData() {
    mPlayer = mEnemy = nullptr;
    mCamera = nullptr;
    mWeaponFxTime = 0;
}

// ---- what the level's root has ---------------------------------------------------------------------------------------------------

Ref<Sprite> SpriteFactoryService::Get(const std::string& path) const {
    auto i = PathToUiSprite.find(path);
    if (i == PathToUiSprite.end()) throw Error("no such sprite: " + path);
    return i->second;
}
Ref<Sprite> SpriteFactoryService::GetDynamic(const std::string& resource) const {
    LogInfo("GetDynamic:" + resource);
    Ref<Sprite> sprite;
    // A missing dictionary or key leaves the sprite empty, so callers must test it, where Get
    // throws.
    if (CrudReference) CrudReference->PathToSprite.TryGetValue(resource, sprite);
    return sprite;
}

void ResBehaviour::Awake() {
    WithInstance::Awake();
    // The service is a singleton beyond the level, so a new level's root puts its own pictures in
    // place of the last.
    SpriteFactoryService::Instance()->CrudReference = CrudReference;
}
void ResBehaviour::Start() {
    // Read once, so bgmVolume must be set before this.
    if (bgm) bgm->volume = AmbroskEnter::bgmVolume;
}

List<Vector3> ResBehaviour::GetWorldPos() const {
    const float w = float(Screen::width), h = float(Screen::height);
    List<Vector3> corners;
    for (auto corner : {Vector3(0, 0, 0), {w, 0, 0}, {0, h, 0}, {w, h, 0}}) corners.Add(camera->ScreenToWorldPoint(corner));
    return corners;
}

}
