#include "minigames/games/races_and_runners/ferrocand/EndEffect.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::EndEffect, Component) {
    FIELDS(effect, end)
    STATE(isting)
    STATICS(stopdraw)
}
DESCRIBE(Ferrocand::SkyBoxMove, Component) { STATE(speed, zipian) }
DESCRIBE(Ferrocand::ChangeCamera, Component) { STATE(player) }

namespace Ferrocand {

bool EndEffect::stopdraw = false;

void EndEffect::Start() {
    isting = false;
    effect->object->SetActive(false);
}

void EndEffect::OnTriggerEnter(Ref<Collider>) {
    if (std::exchange(isting, true)) return;
    effect->object->SetActive(true);
    if (auto burst = effect->GetComponentInChildren<ParticleSystem>()) burst->Play();
    auto gap = [this](Ref<Transform> body) { return std::fabs(end->position().z - body->position().z); };
    auto ai = Game()->aicaozuo;
    bool won = gap(Game()->changjcaozuo->Car) <= (ai ? gap(ai->Car) : 10000);
    if (won) stopdraw = true;
    Game()->EndKongzhi->EngOver(won);
    Game()->cjkongzhiqi->gametype = won ? 1 : 2;
    Game()->cjkongzhiqi->Over(won);
}

void EndEffect::Update() {
    if (!Game()->isgame) return;
    auto passed = [this](Ref<Transform> body) { return body->position().z > end->position().z; };
    auto player = Game()->changjcaozuo;
    auto ai = Game()->aicaozuo;
    if (passed(player->Car) || (Game()->leveNum != 1 && ai && passed(ai->Car))) player->FinishCamera();
}

void SkyBoxMove::Start() {
    const int scenery = LevelData::Getdata().cjxuhao;
    sky_ = Game()->cjkongzhiqi->skyMatList[scenery]->Copy();
    object->AddComponent<Skybox>()->material = sky_;
    zipian = transform->child(0);
    auto looks = zipian->child(0);
    looks->object->SetActive(false);
    zipian->GetComponent<Renderer>()->sharedMaterial(looks->GetComponent<Renderer>()->sharedMaterials[scenery == 1 ? 1 : 0]);
}
void SkyBoxMove::Update() { sky_->SetFloat("_Rotation", sky_->GetFloat("_Rotation") + speed); }

void ChangeCamera::OnTriggerEnter(Ref<Collider> other) {
    auto body = other->attachedBody();
    auto bike = Game()->changjcaozuo;
    if (!player && body && bike->Car && body->transform->parent() == bike->Car->parent()) player = bike;
}
void ChangeCamera::Update() {
    if (!player) return;
    const Bounds zone = GetComponent<Collider>()->bounds();
    const float z = transform->position().z, middle = z + (zone.center.z + zone.size.z / 2 - z) / 2;
    player->isChangeCamera = player->Car->position().z < middle;
    if (player->isChangeCamera) return;
    player = nullptr;
    enabled(false);
}

}
