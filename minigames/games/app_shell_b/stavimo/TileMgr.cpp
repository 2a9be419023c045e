#include "minigames/games/app_shell_b/stavimo/TileMgr.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"

DESCRIBE(StavimoEnter::TileMgr, tessaly::Manager) {}
DESCRIBE(StavimoEnter::TilePiece, engine::Component) {}

namespace StavimoEnter {

float HeightOf(const Ref<Transform>& o) { return o->GetComponent<Renderer>()->bounds().size.y; }
void Raise(const Ref<Transform>& o, float by) { o->Translate({0, by, 0}, true); }
void SetHeight(const Ref<Transform>& o, float y) { Raise(o, y - o->position().y); }

void TileMgr::Init() {
    if (tilePrefab) return;
    tilePrefab = Instantiate(shell.assets.Load_Prefab("Tile"), GameObjectPool::Instance()->GameObjectPoolGO->transform);
    tileInitScale = tilePrefab->transform->worldScale();
    height = HeightOf(tilePrefab->transform);
    tilePrefab->SetActive(false);
}

void TileMgr::InitTile(int battleNum, Ref<Transform> addTilePosTF, Ref<Transform> putTilePosTF, Ref<Transform> owner) {
    const float lowest = addTilePosTF->position().y;
    Vector3 scale = tileInitScale;
    float last = 0;
    for (int i = 1; i <= battleNum; ++i) {
        const auto tile = Instantiate(tilePrefab, addTilePosTF)->transform;
        if (i % REDUCE_PERCENT == 0) scale.z *= REDUCE_RATE;
        tile->localPosition({});
        tile->localScale(scale);
        last = HeightOf(tile);
        Raise(owner, last);
        tile->SetParent(putTilePosTF);
        SetHeight(addTilePosTF, lowest);
        tile->object->SetActive(true);
    }
    Raise(owner, -last);
}

void TilePiece::OnTriggerEnter(Ref<Collider> other) {
    if (isEnter || object->tag == "Tile" || other->object->tag != "Player") return;
    isEnter = true;
    shell.SendMsg(SendType::AddTile, Ref(this));
}

}
