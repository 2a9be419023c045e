#pragma once
#include "engine/draw/lighting.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/casual/tqmossivar/GameManager.h"

namespace TQMossivar {

// The ground: a flat ring, 10 wide, around a narrow opening.
class Ring : public Component {
public:
    float radius = 1, innerRadius = 0.01f;
    int segments = 30, preSegments = 30;  // wanted; of the present mesh

    void Awake() override;
    void Update() override;
    Ref<Mesh> CreateMesh() const;
    static Vector3 Corner(int i, int count, float radius);
    Vector2 Pattern(Vector3 p) const { return {p.x / radius * 0.5f + 0.5f, p.z / radius * 0.5f + 0.5f}; }  // there, on the texture

private:
    void Draw();
};

// The hole. The ground's inner edge follows it, so that things really fall through. Its children: the camera's rig, and the rim.
class BlackHole : public Component {
public:
    Ref<Ring> ring;
    Vector2 reach{9, 9};        // how far from the middle it may go
    float fscale = 1;           // its size
    float detectRadius = 0.5f;  // of the opening as it was made

    Ref<Renderer> transhole;        // the inside, whose pattern goes by as the hole moves
    List<Ref<Material>> materials;  // for the inside, where the levels choose one

    // For each of four looks:
    List<Ref<ParticleSystem>> sizeffect;  // plays at each growth
    List<Ref<SceneObject>> holeEffectList, mapList;
    List<Ref<Material>> bgList;  // of the background, bg
    Ref<Transform> bg;
    Ref<Renderer> bgMesh;
    Ref<Light> light;

    Ref<Transform> Rig() const { return transform->child(0); }
    Ref<Transform> Rim() const { return transform->child(1); }

    void Awake() override;
    void Start() override;
    void CreateMesh();  // the opening comes to where the hole is
    void ChangeMap();
    void ChangeMaterial();
    void ChangSize(int num);  // the rim shrinks by so many steps
    Ref<ParticleSystem> SizeEffect() const;

private:
    Ref<MeshFilter> filter_;
    Ref<MeshCollider> meshCollider_;
};

// Goes with the hole, and lets the weapons fall that it is big enough for.
class GetDown : public Component {
public:
    void Awake() override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    bool BOnTag(Ref<Transform> thing) const;
};

}
