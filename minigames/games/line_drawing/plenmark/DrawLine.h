#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "engine/physics/physics2d.h"

namespace Plenmark {
using namespace engine;

class BrixScene;

// On the block: knows whether the line that is being drawn touches it.
class Clod : public Component {
public:
    bool _triggerLine = false;

    bool GetTriggerLine() const { return _triggerLine; }
    void SetTrigger(bool flag) { _triggerLine = flag; }
    void OnTriggerEnter2D(Ref<Collider2D> other) override { Note(other, true); }
    void OnTriggerExit2D(Ref<Collider2D> other) override { Note(other, false); }

private:
    void Note(Ref<Collider2D> other, bool touches) {
        if (other->name() == "Line") _triggerLine = touches;
    }
};

// The finger's one straight line. It cuts when it crosses the block from outside to outside.
class DrawLine : public Component {
public:
    Ref<Camera> MainCamera;
    Ref<LineRenderer> Line;  // has the collider that the block feels
    Ref<BrixScene> SceneMgr;
    List<Vector3> _paths{2}, _pathsLast{2};  // the line, and the one before it
    bool _mouseDown = false, _isCut = false;
    bool _isRestart = false;  // and no finger has come down since
    int _levelId = 1;
    Ref<Clod> _clod;

    void Start() override;
    void Update() override;
    void Restart();
    void SetLineLast(Ref<SceneObject> line);  // which shows the line before, faded
    void SetLevelId(int id) { _levelId = id; }
    void SetClod(Ref<Clod> clod) { _clod = clod; }

private:
    bool Touched(Vector3& point) const;
    void ShowLine();
    void HideLine();
    void Release();

    Ref<LineRenderer> lineLast_;
};

// For developers: shows the bones of a mesh.
class DrawBones : public Component {
public:
    void Start() override;
    void LateUpdate() override;

private:
    Ref<SkinnedMeshRenderer> skin_;
};

}
