#include "minigames/games/aim_duel_arena/zuvalle/Drop.h"
#include "engine/draw/particles.h"
#include "minigames/games/aim_duel_arena/zuvalle/Effects.h"
#include "minigames/games/aim_duel_arena/zuvalle/WorldManager.h"

DESCRIBE(Zuvalle::Drop::ELineState) { VALUES(None, Fetch, Pull) }
DESCRIBE(Zuvalle::Drop, engine::Component) {
    FIELDS(mColorLine, mHeightLine, mColorSprite, mHeightSprite, mConnectSpeed)
    STATE(mGroupID, mRole, mAttractTrans, mLineState, mConnectLength, mScore)
    VIEWS(IsAttracting, AttractTrans, Score, GroupID)
    METHODS(StartAttract, SetEmptyDrop)
}

namespace Zuvalle {

constexpr float ArrivalLength = 0.1f, EffectSeconds = 2;

void Drop::StartAttract(Ref<RoleBehaviour> role, Ref<Transform> target) {
    mRole = role;
    mAttractTrans = target;
    mColorLine->startColor(role->RoleColor());
    mColorLine->endColor(role->RoleColor());
    ShowLines(true);
    mLineState = ELineState::Fetch;
    mConnectLength = 0;
    role->AddDrop(this);
    if (role == WorldManager::Instance->mPlayer) SoundManager::Instance->PlayAttract();
    Step(0);
}

void Drop::SetEmptyDrop(Color color) {
    mRole = nullptr;
    mAttractTrans = nullptr;
    mColorSprite->color = color;
    ShowLines(false);
    mLineState = ELineState::None;
}

void Drop::LateUpdate() {
    if (mRole && mAttractTrans) Step(Time::frameTime());
}

void Drop::Step(float seconds) {
    const Vector3 from = mAttractTrans->position(), way = transform->position() - from, direction = way.normalized();
    if (mLineState == ELineState::Fetch) {
        mConnectLength += mConnectSpeed * seconds;
        if (way.length() <= mConnectLength) {
            mConnectLength = way.length();
            mLineState = ELineState::Pull;
            mColorSprite->color = mRole->RoleColor();
            PlayEffect();
        }
    } else if (mConnectLength <= ArrivalLength) return Arrive();
    else {
        mConnectLength -= mConnectSpeed * seconds;
        transform->position(from + direction * mConnectLength);
    }
    for (auto& line : {mColorLine, mHeightLine}) line->positions = {from, from + direction * mConnectLength};
}

void Drop::Arrive() {
    const Vector3 place = transform->position();
    auto role = std::exchange(mRole, nullptr);
    mAttractTrans = nullptr;
    mLineState = ELineState::None;
    WorldManager::Instance->RemoveEmptyDrop(this);
    PrefabPoolManager::Instance->Recycle(object);
    role->RemoveDrop(this);
    role->AddCell(place, mScore);
}

void Drop::ShowLines(bool shown) {
    for (auto& line : {mColorLine, mHeightLine}) line->enabled(shown);
}

void Drop::PlayEffect() {
    auto effect = PrefabPoolManager::Instance->Get(GameDefine::PREFAB_KEY_FXATTRACT);
    effect->transform->SetParent(transform->parent());
    effect->transform->position(transform->position());
    for (auto& particles : effect->GetComponentsInChildren<ParticleSystem>()) {
        auto& keys = particles->colorOverLifetime.colorKeys;
        for (int i = 0; i < std::min(keys.count(), 2); ++i) keys[i].color = mRole->RoleColor();
    }
    PrefabPoolManager::Instance->Recycle(effect, EffectSeconds);
}

}
