#pragma once
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

// Makes the tiles that figures stand on. Every tenth makes those below it thinner, so that no stack grows out of sight.
class TileMgr : public Singleton<TileMgr> {
public:
    static constexpr int REDUCE_PERCENT = 10;
    static constexpr float REDUCE_RATE = 0.8f;
    Ref<SceneObject> tilePrefab;  // a hidden one; z is its thickness
    Vector3 tileInitScale;

    void Init() override;  // for each new player
    // Puts so many below the owner, and lifts it by as much.
    void InitTile(int battleNum, Ref<Transform> addTilePosTF, Ref<Transform> putTilePosTF, Ref<Transform> owner);
    float HeightAt(float thickness) const { return height * thickness / tileInitScale.z; }

private:
    float height = 0;  // of a new tile
};

// A tile. A loose one, which has no tag, joins the player's stack when touched.
class TilePiece : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnDisable() override { isEnter = false; }

private:
    bool isEnter = false;
};

float HeightOf(const Ref<Transform>& o);  // as it is drawn
void Raise(const Ref<Transform>& o, float by);
void SetHeight(const Ref<Transform>& o, float y);

}
