#pragma once
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/sentorra/Effects.h"

namespace SentorraMiniGame {

class NeckMove;
class PlayerCollider;
class PlayerMove;
class SetTextMesh;

// The runner: the rings on its neck, its colour, its fury, and what it pays at the walls.
// Ring i rests at local x −0.7 i below the head's anchor, whose −x points up. The head sits on the top ring.
class PlayerInteraction : public Component {
public:
    // ---- from the template
    Ref<SceneObject> playerHead, PlayerHeadTop, PlayerBody;  // PlayerHeadTop: the anchor
    Ref<Transform> skin;                                     // the body, which a waiting runner turns
    Ref<MeshRenderer> flyFbx;                                // the body on a ropeway
    List<Ref<Template>> circlePrefab;                        // a small ring, a big one
    Ref<Template> textMeshPrefab;
    Ref<Transform> textMeshParent;
    int initialCircleCount = 3;
    float circleHeight = 0.7f;

    // ---- the neck, from the bottom
    List<Ref<MeshRenderer>> circleMeshRenderers;
    List<Ref<NeckMove>> neckMoves;
    Ref<NeckMove> headNeck;
    Vector3 playerHeadOrinLocalPos, circleLocalPos;  // circleLocalPos: the bottom ring's after a reset
    int ringIndex = 0;                               // 1: big rings

    Ref<SkinnedMeshRenderer> playerBodyMeshRanderer;
    Ref<MeshRenderer> playerHeadMeshRanderer;
    List<Ref<class SetTextMesh>> textMeshsList;
    MaterialsColorEnum colorEnum{};
    Ref<Transform> headParent;  // carries the runner on a ropeway
    Ref<PlayerCollider> playerCollider;
    Ref<PlayerMove> playerMove;
    bool isRopeway = false;   // has come to a ropeway
    bool isAddSpeed = false;  // a speed pad works

    void Awake() override;
    void ResetGame(ColorList materialsColors);
    void AddCircleCount(int count);
    void ReduceCircleCount(int count, bool isDown);
    void StartAlph();  // was hit
    void SetTextMesh(int content);
    void ChangeMaterialColor(MaterialsColorEnum materialsColorEnum);
    void ChangeMaterial(Ref<Material> material, MaterialsColorEnum colorEnum);
    int GetCircleCount() const { return circleMeshRenderers.count(); }
    float GetCircleHeightAtLocal(int index) const { return playerHeadOrinLocalPos.x + circleHeight * float(index); }
    float GetCircleHeightAtWorld(int index) const;
    float GetPlayerHeight() const;
    float GetPlayerHeightAtCount(int circleCount) const { return GetPlayerHeight() + circleHeight * float(circleCount); }
    void ResetCirclePos();
    void ResetCircleHeight();  // sideways they stay
    void UpdateNeckIndex();
    void ChangeFlyMovel(bool isfly);
    void SetHeadParent();
    void PlayerPause();
    void PlayerResume();
    void PlayAnim(const std::string& animName);

    // ---- fury: rings fill a bar, a full one makes the runner a magnet that obstacles don't hurt
    float furyTime = 0, furyTimer = 0;
    int needEatCirent = 0, currentEatCircle = 0;
    Ref<SceneObject> playerFury;
    Ref<Material> randomColorMaterial;
    float changeColorTime = 0;
    bool isFury = false;

    void AddFury(int count);
    void UpdateFurye();
    void ResetFurye();
    void SeyPlayerIsFurye(bool val);
    bool GetPlayerIsFurye() const { return isFury; }

    // ---- effects
    Ref<Template> ringBreakFXPrefab, reduceParticle;
    List<Ref<ParticleSystem>> ringBreakFXs, reduceRarticleSystems;
    Ref<SceneObject> ColouredRibbonParticle;

    void PlayRingBreakFX(Vector3 locPos);
    void AddReduceParticlePrefab(Vector3 locPos);
    void UpdateBreakCircleColor(Ref<ParticleSystem> breakCircle);
    void ChangeParticleMainColor(Ref<ParticleSystem> breakCircle, Color color);
    void PlayColouredRibbon() { ColouredRibbonParticle->SetActive(true); }

    // ---- paying: the number falls at once, the rings go one by one from the lower neck
    bool isDesitionReduceCircle = false;
    int waitReduceCircleCount = 0;

    void ReduceCircleAtLast(int count);
    void ReduceCircleCountAtIndex(int count, int index);
    void ReduceCircleAtDown(int index);

private:
    void AddCircle();
    void TakeRing(int i);
    void MoveHead(int rings);  // up
    void Flash(int ring);
    Routine LightThenAdd(int count);
    Routine HoldHead();
    void InitHeadParent();
    Routine Fury();
    Routine FuryColors();
    Routine Pay();
    Routine PayingLights();
    Routine LightDown();
    List<Ref<SkinnedMeshRenderer>> suit_;  // what takes the runner's colour
};

}
