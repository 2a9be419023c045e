#include "minigames/games/races_and_runners/prindovel/Props.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/prindovel/FxManager.h"
#include "minigames/games/races_and_runners/prindovel/GamePlayer.h"
#include "minigames/games/races_and_runners/prindovel/Screens.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::Sight, Component) {
    FIELDS(_delayTime)
    METHODS(CheckShow, CheckHide)
}
DESCRIBE(Prindovel::BoxProp1, Prindovel::Sight) {}
DESCRIBE(Prindovel::Obs1, Prindovel::Sight) {}
DESCRIBE(Prindovel::BaseProp, Component) {
    FIELDS(type)
    STATE(isTrigger, isMiss, targetPos)
    METHODS(Reset, OnTriggerByGamePlayer)
}
DESCRIBE(Prindovel::BoxProp, Prindovel::BaseProp) { STATE(_fxCamera) }
DESCRIBE(Prindovel::DiamondProp, Prindovel::BaseProp) {}
DESCRIBE(Prindovel::PropInfo) { FIELDS(type, propObj) }
DESCRIBE(Prindovel::PropManager, Component) {
    FIELDS(propInfos)
    STATE(propPool)
    VIEWS(Instance)
    METHODS(Get, Put, IsProp)
}
DESCRIBE(Prindovel::BaseObstacle, Component) {
    FIELDS(id)
    STATE(isTrigger)
    METHODS(Reset)
}
DESCRIBE(Prindovel::ObstacleInfo) { FIELDS(id, obstacleObj) }
DESCRIBE(Prindovel::ObstacleManager, Component) {
    FIELDS(obstacleInfos)
    STATE(obstaclePool)
    VIEWS(Instance)
    METHODS(Get, Put)
}

namespace Prindovel {

static float RunnersZ() { return GamePlayer::Instance()->transform->position().z; }
static bool IsRunner(Ref<Collider> other) { return other->object->tag == TagDefine::PLAYER_TAG; }

// ---- in sight ------------------------------------------------------------------------------------------------------------------

void Sight::Show(bool on) {
    for (int i = 0; i < parts_; ++i) transform->child(i)->object->SetActive(on);
}
void Sight::CheckShow() {
    Show(false);
    _isCheckShow = true;
}
void Sight::Update() {
    constexpr float Ahead = 65, Behind = 3;
    if (!_isCheckShow && !_isCheckHide) return;
    _curTime += Time::frameTime();
    if (_curTime < _delayTime) return;
    const float z = transform->localPosition().z;
    if (_isCheckShow) {
        _curTime = 0;
        if (z >= RunnersZ() + Ahead) return;
        Show(true);
        _isCheckShow = false;
        _isCheckHide = true;
    } else if (z < RunnersZ() - Behind) {
        _isCheckHide = false;
        object->SetActive(false);
    }
}

// ---- props ---------------------------------------------------------------------------------------------------------------------

void BaseProp::OnTriggerEnter(Ref<Collider> other) {
    if (!IsRunner(other) || isTrigger || isMiss) return;
    isTrigger = true;
    OnTriggerByGamePlayer(other->GetComponent<GamePlayer>());
}
void BaseProp::Reset() {
    isTrigger = isMiss = false;
    targetPos = transform->position();
}

void BoxProp::OnTriggerByGamePlayer(Ref<GamePlayer> player) {
    isMiss = false;
    StartRoutine(Hit(player));
}

Routine BoxProp::Hit(Ref<GamePlayer> player) {
    ++GameData::comboCount;
    ++GameData::hitCount;
    ++GameData::boxPropCount;
    if (!GameData::isSuper()) ++GameData::energyCount;
    GameData::score += 2 * GameData::comboCount + 6;
    DeviceUtils::DoVibrate(50);
    UIGame::Get()->UpdateAll();
    co_await EndOfFrame();

    if (!GameData::isSuper()) {
        AudioManager::Instance()->Play(AudioEnum::PropBox);
        player->PlayWave();
    }
    const auto effects = FxManager::Instance();
    const Vector3 place = transform->position(), burst = place + Vector3(0, 1, 2);
    effects->PlayFx(FxDefine::BOX_FX, {}, burst.x, burst.y, burst.z);
    if (!_fxCamera) _fxCamera = FxCamera::Instance()->GetComponent<Camera>();
    const Vector3 seen = player->GetCamera()->mCamera->WorldToScreenPoint(place + Vector3(0, 0.68f, 0.4f));
    const Vector3 from = _fxCamera->ScreenToWorldPoint({seen.x, seen.y, 0});
    const auto trail = effects->PlayFx(FxDefine::TAIL_FX, {}, from.x, from.y, from.z);
    co_await EndOfFrame();

    const Vector3 bar = UIManager::Instance()->GetCamera()->WorldToScreenPoint(UIGame::Get()->GetEnergyPos());
    trail->obj->transform->SetParent(_fxCamera->transform);
    Tweens::MoveTo(trail->obj->transform, _fxCamera->ScreenToWorldPoint(bar), 2);
    object->SetActive(false);
}

void DiamondProp::OnTriggerByGamePlayer(Ref<GamePlayer> player) {
    ++GameData::jewel;
    if (!GameData::isSuper()) {
        player->PlayWave();
        AudioManager::Instance()->Play(AudioEnum::PropDiamond);
    }
    object->SetActive(false);
}

void PropManager::Init() {
    for (auto& info : propInfos)
        if (info.propObj) info.propObj->SetActive(false);
}

Ref<BaseProp> PropManager::GetOfType(PropType type, float x, float y, float z) {
    constexpr float InSight = 55;
    auto prop = TakeSpare(propPool[type]);
    if (!prop) {
        const auto info = std::ranges::find(propInfos, type, &PropInfo::type);
        if (info == propInfos.end() || !info->propObj) return {};
        prop = Instantiate(info->propObj, {x, y, z}, {}, transform)->GetComponent<BaseProp>();
    }
    prop->type = type;
    prop->transform->localPosition({x, y, z});
    prop->object->SetActive(true);
    if (const auto sight = prop->GetComponent<BoxProp1>()) z - RunnersZ() > InSight ? sight->CheckShow() : sight->CheckHide();
    prop->Reset();
    return prop;
}
void PropManager::Put(Ref<BaseProp> prop) {
    prop->transform->position(Aside);
    propPool[prop->type].Add(prop);
}

// ---- obstacles -----------------------------------------------------------------------------------------------------------------

void BaseObstacle::OnTriggerEnter(Ref<Collider> other) {
    if (!IsRunner(other) || isTrigger) return;
    if (GameData::isSuper()) return transform->position(Aside);
    isTrigger = true;
    other->GetComponent<GamePlayer>()->OverGame();
}

void ObstacleManager::Init() {
    for (auto& info : obstacleInfos)
        if (info.obstacleObj) info.obstacleObj->SetActive(false);
}

Ref<BaseObstacle> ObstacleManager::Get(float x, float y, float z) {
    constexpr float Near = 75;
    const auto* info = ListExtension::Random(obstacleInfos);
    if (!info) return {};
    auto obstacle = TakeSpare(obstaclePool[info->id]);
    if (!obstacle) obstacle = Instantiate(info->obstacleObj, transform)->GetComponent<BaseObstacle>();
    obstacle->id = info->id;
    obstacle->object->SetActive(true);
    const auto sight = obstacle->GetComponent<Obs1>();
    z - RunnersZ() < Near ? sight->CheckShow() : sight->CheckHide();
    obstacle->transform->localPosition({x, y, z});
    obstacle->Reset();
    return obstacle;
}
void ObstacleManager::Put(Ref<BaseObstacle> obstacle) {
    obstacle->transform->position(Aside);
    obstaclePool[obstacle->id].Add(obstacle);
}

}
