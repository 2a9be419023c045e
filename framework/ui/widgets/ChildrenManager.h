#pragma once
#include "engine/ui/controls/layout.h"

// What arranges the children of UI objects.
namespace UI {

// Arranges its object's layout at once, every frame.
class LayoutRebuildImmediate : public engine::Component {
public:
    bool bNeedsUpdate = true;
    engine::Routine UpdateLayout(engine::Ref<engine::RectTransform> rect);  // until it has a width
    void Update() override;
};

}

namespace Dravo::Script {
using namespace engine;

// Shows its children page by page.
class ChildrenManager : public Component {
public:
    Ref<Transform> parentTrans;  // hidden while there is at most one child
    bool autoHide = false;
    int PageItemCount = 9;
    List<Ref<Transform>> m_ChildrenList;

    void Add(Ref<SceneObject> child);
    void Remove(Ref<SceneObject> child);
    void Clear();
    void Show();
    void Hide();
    void ShowPage(int page);  // from 1
    void Awake() override;
};

// A wheel of items that turns the shorter way to the next one.
class CircleGroup : public Component {
public:
    List<Ref<Transform>> posGroup;  // turn with the wheel; each carries the item of the same number
    List<Ref<SceneObject>> objectList;
    int curIndex = 0, objectCount = 0;
    float rotaAngle = 0;                                  // between two items, whole degrees
    float globleAngle = 0, nextAngle = 0, tempAngle = 0;  // of the motion's start, its end, and now
    float smoothTime = 0.2f, currentVelocity = 0;

    void GodAhead();
    void GoBack();
    void SetIndex(int index);
    int GetCurIndex();
    void OnSiteImmejiately();
    void SetAngleMovement(float angle);
    void Start() override;
    void Update() override;

private:
    bool Moving() const;
    void CountItems();
    void PutItemsInPlace();
};

}
