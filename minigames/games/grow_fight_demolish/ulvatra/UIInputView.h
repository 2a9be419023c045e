#pragma once
#include "minigames/games/grow_fight_demolish/ulvatra/Character.h"
#include "minigames/games/grow_fight_demolish/ulvatra/Pool.h"
#include "minigames/games/grow_fight_demolish/ulvatra/UlvatraEnter.h"

namespace Ulvatra {

// While the timeline waits: a handle on each of the player's limbs, a marker on the enemy, and the drag that pulls a limb.
class UIInputView : public Component {
public:
    Ref<Template> selectablePrefab, draggablePrefab, targetPrefab;  // a limb's handle, the one under the finger, the marker

    void Start() override;
    void OnDestroy() override { Listen(false); }
    void LateUpdate() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override;
    void OnShowUIInput(Ref<IKController> playerIKCtrl, Ref<IKController> enemyIKCtrl);
    void OnHideUIInput();

private:
    struct IKButton {
        EffectorKind ikName = EffectorKind::Body;
        Ref<RectTransform> button;
    };
    void Listen(bool on);
    Ref<RectTransform> MakeHidden(Ref<Template> prefab);
    void Place(Ref<RectTransform> button, Ref<IKController> ikCtrl, EffectorKind ikName);
    void ReturnHandles();
    void ShowDragging(bool dragging);
    const IKButton* FindNearestIKButton(Vector2 screenPos) const;
    static Vector3 FindNearestIKPos(Ref<IKController> ikCtrl, Vector3 pos);
    Vector2 World2UI(Vector3 position) const;
    Vector3 UI2World(Vector3 position, float fromCamera) const;

    Ref<Camera> sceneCamera, uiCamera;
    IKButton mDraggableIKButton;
    Ref<RectTransform> mTargetButton;
    Pool<Ref<RectTransform>, DelegatePoolPolicy<Ref<RectTransform>>> mSelectablePool;
    Ref<IKController> mPlayerIKCtrl, mEnemyIKCtrl;
    List<IKButton> mSelectableIKButtonList;
};

}
