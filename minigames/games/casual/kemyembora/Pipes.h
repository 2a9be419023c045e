#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/games/casual/kemyembora/KemYemboraEnter.h"

// The board has no grid. At each open end of a piece stands a scanner: a small collider, from which a short ray looks for the
// scanner of the next piece.
namespace KemYembora {

// The water in a pipe. It spreads from the end where it came in.
class ShuiDao : public Component {
public:
    float radius = 0, Speed = 8;
    bool bOpen = false;
    Vector3 NowPos;      // where it spreads from
    bool bRoot = false;  // always full

    void Start() override;
    void Update() override;
    void OpenWater(Vector3 pos);
    void CloseWater();
    bool GetEntirely() const { return bOpen && radius >= 0.95f; }

private:
    Ref<Renderer> water_;
};

// The head of a water source. Its object is called "main", and so is the piece once it starts.
class waterstart : public Component {
public:
    Color startcolor;
    bool waterinthis = false;
    Ref<SceneObject> scanner1, scanner2, scanner3;
    RaycastHit ray1, ray2, ray3;
    Ref<SceneObject> waterpath;

    void Start() override;
    void Update() override;
};

class FlowerAnimation;

// What holds water of one colour, and knows whom it has it from.
class WaterHolder : public Component {
public:
    static constexpr float distance = 0.2f;  // how far a scanner sees
    Ref<SceneObject> scanner1, scanner2, scanner3;
    RaycastHit ray1, ray2, ray3;
    Color watercolor;
    bool waterinthis = false;
    Ref<SceneObject> watercameinbecause;  // the feeder: a pipe's head or a source's

protected:
    bool TakeFromSource(const RaycastHit& hit);
    bool TakeFrom(const Ref<WaterHolder>& other, Ref<SceneObject> feeder);
    bool LosesWater();  // the feeder has run dry
};

// The head of a pipe piece, with one to three ends. One with a single end waters a tree.
class headofrays : public WaterHolder {
public:
    Ref<SceneObject> waterpath;
    Color nowatercolor;      // of the last water, while it runs off
    Vector3 WaterCameInPos;  // the end where it came in

    // Of a tree.
    Ref<SceneObject> tree;
    bool sender = true;  // not counted as watered
    Color watercolorthisneeds;
    Ref<waterstart> sourceofwaterforcolor;
    Ref<KemYembora::FlowerAnimation> FlowerAnimation;

    List<Ref<Material>> maskMaterials;  // drawn over the pipes once water flows

    void Start() override;
    void Update() override;
    void CloseMask();

private:
    void Paint(Color color);
    void Draw(int queue);
    bool FeederIsFull() const;
    void TakeIn();
    void Count(bool watered);
    Ref<ShuiDao> channel_;  // of the path
    Ref<Renderer> water_;
};

// Passes water on under whatever lies between its two ends.
class tunnel : public WaterHolder {
public:
    void Start() override;
    void Update() override;
};

// A piece that a tap turns by a quarter, if it is tagged "tag10".
class cuderotation : public Component {
public:
    bool MouseDown = false;  // a tap waits
    Vector3 targetRotate;
    int num = 0;  // turns so far
    int nooftrees = 0, connectingtrees = 0;
    bool istorot = false;  // turns by itself until `tostop`
    float rot = 0, tostop = 0;

    void Start() override { rot = transform->rotation().y; }
    void OnMouseDown() override { MouseDown = true; }
    void Update() override;
    void Turn();
};

// Counts the trees and the watered ones. With all of them the level is won.
class checker : public Component {
public:
    int nooftrees = 0, connectingtrees = 0;
    Ref<SceneObject> pop;  // shown then

    void Start() override;
    void match() { StartRoutine(Match()); }

private:
    Routine Match();
};

// A flower that opens when its tree is watered.
class FlowerAnimation : public Component {
public:
    Ref<Transform> HuaBao;  // the bud
    List<Ref<Transform>> Leaf, Flower;
    float totaltime = 1.5f;

    void Start() override;
    void Open();
    void Close();

private:
    void MoveTo(float budHeight, float budSize, float leafTilt, Vector3 flowerPlace, float flowerSize, float flowerTurn);
};

}
