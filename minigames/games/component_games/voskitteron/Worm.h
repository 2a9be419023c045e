#pragma once
#include "minigames/games/component_games/voskitteron/GridMgr.h"
#include "minigames/games/component_games/voskitteron/Skins.h"

namespace DezoroRevo::VoSkitteron {

enum class EUIKey;
class Food;

// One cell of the worm. Each could be the head: it brings a face, which only the head shows.
class WormPart : public GridMono {
public:
    Ref<Transform> rotator;  // the picture: it turns, is mirrored, and glides after the part
    Ref<SpriteRenderer> render, eye1, eye2, ear1, ear2, mouth;
    Ref<Animator> anim, mouthAnim;  // of the face
    Ref<Animator> hitWallAnim;      // bumps the picture; the camera follows it
    bool hasingFood = false;        // the mouth is open
    EWormPart eType = EWormPart::Head;
    ENear eNear1 = ENear::None, eNear2 = ENear::None;
    WormPartSkin skin;

    void UpdateState(Ref<WormPart> pre, Ref<WormPart> next, EWormPart type);
    void UpdateRender(const WormPartSkin& look);
    void UpdateAnims(Ref<AnimatorController> animC, Ref<AnimatorController> mouthAnimC);
    void StopAnim();
    void HeadPlayMouthAnim();
    void HeadPlayCannotMoveAnim(Vector2Int inputDir);
    void SetEye(bool isOn) { eye1->transform->parent()->object->SetActive(isOn); }
    void RenderMoveTo(Vector2 pos, Ease ease, float delay, float duration) { glide_.To(*this, rotator, pos, ease, delay, duration); }
    void RenderMoveTo(Vector2 pos, float delay, float duration) { RenderMoveTo(pos, DefaultEase, delay, duration); }
    void KillCo() { glide_.Stop(); }

protected:
    void Restore(const Snapshot& snapshot) override;
    void Vanish() override;

private:
    ENear Towards(const Ref<WormPart>& other) const;
    void ShowFace(bool shown);
    Glide glide_;
};

// The player's worm.
class Worm : public TrelmMono {
public:
    bool isDead = false;
    Ref<WormSkinSo> so;
    Ref<WormPart> wormPartPrefab;
    List<Ref<WormPart>> partList;  // head first
    bool canInput = true;          // off while a move is carried out
    int skinIndex = -1;            // none: the level's number chooses

    Ref<WormPart> head() const { return partList.empty() ? nullptr : partList[0]; }
    Ref<WormPart> tail() const { return partList.empty() ? nullptr : partList.Last(); }
    bool isDog() const { return so && so->isDog; }
    Ref<GridMgr> gridMgr() const { return GetMgr<GridMgr>(); }

    void Init();
    void OnGameBegin();
    bool CanMove(Vector2Int dir, Ref<GridMono>& other) const;
    void Move(Vector2Int dir);
    bool Drop();  // by single cells; moves fall at once
    void Die();
    void SyncGridInfo1();  // leaves the grid
    void SyncGridInfo2();  // enters it
    void SyncSpriteRender();
    void SyncHead(Ref<Sprite> sprite) { StartRoutine(ShowHead(sprite)); }
    void SetEye(bool isOn) { StartRoutine(ShowEye(isOn)); }
    void KillCo();
    void AddCopyData() {}
    void AddKeyData(EUIKey) {}
    void Update() override;

private:
    void ChooseSkin();
    void Appear();  // whole, and seen from close up to afar
    void Press(Vector2Int dir);
    void PressBack();
    void Step(Vector2Int dir, float delay, float headDelay);
    void Eat(Vector2Int headIndex, Ref<Food> food);
    Routine AfterMove();
    Routine AfterEating();
    Routine EnterPort(Vector2Int dir);
    Routine Drop2();
    Routine DropOne();
    Routine ShowHead(Ref<Sprite> sprite);
    Routine ShowEye(bool isOn);

    RoutineHandle inputCo, winCo;
    bool inited = false;
};

}
