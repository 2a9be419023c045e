#pragma once
#include "engine/draw/lines.h"
#include "engine/draw/sprite.h"
#include "minigames/games/component_games/voskitteron/GridMgr.h"

namespace DezoroRevo::VoSkitteron {

// A solid block. Blocks side by side share one outline.
class Wall : public FixedPiece {
public:
    Ref<LineRenderer> lineRendererPrefab;
    List<bool> nearbyStateArr;  // open sides, in the order of Directions

    void UpdateNearbyState();
    void DrawLine();

private:
    bool outlined_ = false;  // the same level starts again after each reset
};

// Spikes: deadly, but a box may cover them.
class Dici : public FixedPiece {};
// A gear: deadly, and a box lands on it.
class Chilun : public FixedPiece {};
// The portal: the level's end.
class WinPort : public FixedPiece {};

// The worm grows by it.
class Food : public GridMono {
public:
    Ref<engine::SpriteRenderer> SpriteRenderer;
    Ref<Sprite> yugan, rou;  // for cats, for dogs

    void SyncSprite(bool isDog) { SpriteRenderer->sprite = isDog ? rou : yugan; }
};

// The worm pushes it, also a whole row; it falls, and takes along what stands on it.
class Box : public GridMono {
public:
    Ref<Transform> renderParent;  // the picture, which glides
    Ref<MeshRenderer> render;
    bool isDroping = false;
    Ref<LineRenderer> lineRendererPrefab;

    bool CanMove(Vector2Int dir) const;
    void Move(Vector2Int dir);
    void Drop2();
    void DropTo2(Ref<Box> part, int offset);
    void RenderMoveTo(Vector2 pos, Ease ease, float delay, float duration) { glide_.To(*this, renderParent, pos, ease, delay, duration); }
    void KillCo();
    void DrawLine();

    void Awake() override { renderParent = render->transform->parent(); }
    bool Shown() const override { return !lost_; }

protected:
    void Restore(const Snapshot& snapshot) override;
    void Vanish() override;

private:
    int FreeDepth() const;  // how far it can fall
    void Sink(int depth);
    Routine Drop();
    Routine Fall(int depth, bool heard);

    Glide glide_;
    RoutineHandle co2;   // the fall
    bool lost_ = false;  // it has fallen out of the level, or does so now: nothing stands on it any more
    bool outlined_ = false;
};

}
