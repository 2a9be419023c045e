#pragma once
#include "engine/draw/lines.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/block_and_path/pirrosk/Grid.h"

namespace Pirrosk {

// What the player sees and taps on the grid.
class ElementBase : public MapNode {
public:
    bool isMove = false;                  // a board slides, a gear is carried, a turntable turns
    Ref<SceneObject> clickAnim, animObj;  // what shrinks under the finger; what a turntable lifts
    int guideIndex = -1;                  // its step in the guide

    virtual EProps GetProps() const { return EProps::Board; }
    virtual void OnMouseDownEvent() {}  // a tap
    virtual void PlayFailAnim(int) {}
    virtual bool InPlay() const { return object->active(); }
    bool IsMoving() const { return isMove; }
    int GuideIndex() const { return guideIndex; }
    void GuideIndex(int v) { guideIndex = v; }

    void OnMouseDown() override;
    void OnMouseUp() override;
    void OnSetMap(Vector2Int cell) override;
    void CheckPos();  // back to the last whole cell of its way
    void InitData() { _lastPos = transform->position(); }
    void Save(PersistentDataWriter& writer) override { writer.Write(guideIndex); }
    void Load(PersistentDataReader& reader, int version) override;

    // The three steps of a turn.
    void PlayUpAnim(float height, float seconds);
    void PlayMoveAnim(Vector3 centre, float seconds);
    void PlayDownAnim(float height, float seconds) { PlayUpAnim(height, seconds); }

    // Where turns about a turntable bring it: one quarter clockwise, two, three.
    Vector2Int CalNewMapIndex(Ref<MapNode> turntable) const;
    Vector2Int CalNewMapIndex1(Ref<MapNode> turntable) const;
    Vector2Int CalNewMapIndex2(Ref<MapNode> turntable) const;

protected:
    bool isCarried = false;  // by a turn

private:
    bool Answers() const;  // the guide may wait for another one
    Ref<Transform> Pressed() const { return (clickAnim ? clickAnim : object)->transform; }

    Vector3 _lastPos;        // where it rests
    bool isPressed = false;  // by a finger that counts
};

// Slides along its arrow: off the screen, into a gear, or up to what stands in its way.
class BoardBehaviour : public ElementBase {
public:
    Direction dir = Direction::Up;
    Ref<SceneObject> arrow, skin;  // skin: all that can be seen of it at rest
    Ref<SpriteRenderer> spriteRenderer;
    Ref<SceneObject> block;  // shown when it is in another one's way
    float speed = 12;        // cells a second
    Ref<SceneObject> mGearFx;
    Ref<TrailRenderer> trail;
    float offValue = 0.46f;  // from its middle back to the trail

    Direction Dir() const { return dir; }
    void Dir(Direction v);

    void Awake() override;
    void Update() override;
    void OnTriggerStay2D(Ref<Collider2D> other) override;
    void OnTriggerExit2D(Ref<Collider2D> other) override;
    void OnMouseDownEvent() override;
    bool InPlay() const override { return !hasLeft && ElementBase::InPlay(); }
    void Save(PersistentDataWriter& writer) override;
    void Load(PersistentDataReader& reader, int version) override;

    void UpdateTrail() { trail->object->SetActive(true); }
    void ClearTrail() { trail->object->SetActive(false); }
    void ShowBlockAnim();
    void PlayFailAnim(int index) override;
    void PlayGearEffect(Callback<void()> onComplete);

private:
    void UpdateNumberElementImmediate();  // once a slide
    void Leave();
    void Stop(Ref<ElementBase> before);
    void Swallow(Ref<ElementBase> gear);

    Vector3 pos;  // where this slide began
    bool counted = false, hasLeft = false;
};

// Swallows boards that run into it.
class GearBehaviour : public ElementBase {
public:
    Ref<SceneObject> _gear;
    float _speed = 2;  // degrees a frame

    EProps GetProps() const override { return EProps::Gear; }
    void Update() override { _gear->transform->Rotate({0, 0, _speed}); }
};

// Counts down with every slide, then turns into a board.
class NumberBehaviour : public ElementBase {
public:
    Ref<TextMesh> _textMesh;
    Direction dir = Direction::Up;  // of that board
    int _number = 0;

    EProps GetProps() const override { return EProps::Number; }
    Direction Dir() const { return dir; }
    void OnUpdateNumber();
    void Save(PersistentDataWriter& writer) override;
    void Load(PersistentDataReader& reader, int version) override;

private:
    void Show() { _textMesh->text = std::to_string(_number); }
};

// Carries what lay against its arms when the level began a quarter turn clockwise.
class RotateElement : public ElementBase {
public:
    Ref<SceneObject> upObj, rotateObj;  // what rises; in it, what turns
    float oldY = 0, newY = 0.15f;       // heights of upObj
    float time = 0.15f;                 // of each step
    List<int> mShowArr;                 // 1: the arm is there
    List<Ref<SceneObject>> mGameArr;    // the arms

    EProps GetProps() const override { return EProps::Rotate; }
    void Awake() override;
    void OnTriggerStay2D(Ref<Collider2D> other) override;
    void OnMouseDownEvent() override;
    void Save(PersistentDataWriter& writer) override;
    void Load(PersistentDataReader& reader, int version) override;

    bool CanMove();                     // a quarter turn, now
    bool IsOver();                      // no number of turns helps any more
    void ExitEvent(int objId, int id);  // the element of that object has left the arm
    void InitShow();
    void PlayAnimStep1();  // it rises, turns, sinks
    void PlayAnimStep2();
    void PlayAnimStep3();

private:
    void Carry(std::function<void(ElementBase&)> f);
    void Detach(int objId, const ElementBase& element);  // with the arm that it lies against
    void DropLost();

    std::map<int, Ref<ElementBase>> _map;  // what it carries, by the objects' ids
};

}
