#pragma once
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "minigames/games/arena_battles/oskavel/GameDefine.h"
#include "minigames/kits/small/Instances.h"

namespace Oskavel {

class JoystickController;

// A raft's name and strength, above it.
class Item_PlayerInfoUI : public Component {
public:
    Ref<CanvasGroup> selfGroup;
    Ref<RectTransform> selfTrans;
    Ref<Text> nameTxt, hpTxt, atkTxt;

    void SetVisible(bool isVisible) { CanvasKitExtension::SetGroupVisible(selfGroup, isVisible); }
    void UpdateName(std::string name) { nameTxt->text(name); }
    void UpdateInfo(Vector2 uiPos, float hp, float atk);
};

// Points from the screen's edge to a raft that can't be seen.
class Item_EnemyPosUI : public Component {
public:
    Ref<CanvasGroup> selfGroup;
    Ref<RectTransform> selfTrans;
    Ref<Text> distanceTxt;
    Ref<Image> tipImg;

    void SetVisible(bool isVisible) { CanvasKitExtension::SetGroupVisible(selfGroup, isVisible); }
    Color EnemyColor() const { return tipImg->color(); }
    void EnemyColor(Color v) { tipImg->color(v); }
    void UpdateInfo(Vector2 pos, float angle, float dis);
};

// The level, the enemies that are left, the joystick, and a label and a marker for each raft.
class InGameUI : public kits::WithInstance<InGameUI> {
public:
    Ref<Camera> uiCamera;  // none: the screen lies over the picture
    Ref<JoystickController> joystickCtrl;
    Ref<RectTransform> selfTrans;  // where labels and markers may be
    Ref<Text> targetNumTxt, levelTxt;
    Ref<Item_EnemyPosUI> defaultEnemyPosUIItem;  // the first ones, and what further ones are copied from
    Ref<Item_PlayerInfoUI> defaultPlayerInfoUIItem;
    Ref<CanvasGroup> arrowGroup;  // says how to sail, until the first drag

    void Awake() override;
    void Update() override;
    void InitUI(int levelID);
    void UpdateEnemyNum(int curNum, int totalNum);  // a total below 0: as before
    // The id is the raft object's.
    void RegisterPlayerInfoItem(int id, ECampType eCampType, std::string name, Color teamColor);
    void RemovePlayerInfoItem(int id);
    void UpdatePlayerInfo(int id, Vector3 screenPos, ECampType eCampType, float hp, float atk, float dis);

private:
    // Those in use by their rafts, and those that wait for one.
    template<class Item> struct Items {
        std::map<int, Ref<Item>> bound;
        List<Ref<Item>> free;
        Ref<Item> Bind(int id, Ref<Item> original);
        Ref<Item> Of(int id) const;
        void Release(int id);
        void ReleaseAll();
    };
    Items<Item_EnemyPosUI> mMarkers;
    Items<Item_PlayerInfoUI> mLabels;
    int mTotalEnemyNum = 0;
    bool mIsCheckArrow = false;
};

}
