#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/zelvorin/meta/Upgrades.h"

// A box that drops beside the hero between runs. What it holds takes an advert; left alone, it goes.
namespace ZelvorinEnter {

class BoxPrefabClick : public Component {
public:
    Ref<Animation> boxAni;
    Ref<SceneObject> disappearEffectGo, appearEffectGo;
    BoxType boxType = BoxType::Gold;
    bool isOpen = false;  // it is going

    void InitData(BoxType type);
    void DisappearEffect();
    void OnMouseUpAsButton() override;

private:
    Routine Come();
    Routine Go();
    void Effect(Ref<SceneObject> effect);
};
class BoxBubbleCtr : public Component {};  // marks the box's bubble

class BoxSpawner : public WithInstance<BoxSpawner> {
public:
    Ref<SceneObject> boxPrefab;
    Ref<BoxPrefabClick> box;
    BoxType boxType = BoxType::Gold;

    void AutomaticCreateBox() { StartRoutine(CreateSoon()); }
    void CreateBoxPrefab();
    void DisappearBox();
    bool IsContentCreateBox() const;  // an upgrade is too dear
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;  // F3, for developers: a box

private:
    Routine CreateSoon();
};

class TreasureBoxDlg : public Dlg {
public:
    Ref<SceneObject> goldGo, levelUpGo;
    Ref<Text> goldText;
    BoxType boxType = BoxType::Gold;
    int goldNumber = 0;

    void OnSetDlgParam(Param p);
    int GetGoldNumber() const;
    void Btn_OnExitClick() { Close(); }
    void Btn_OnVedioAwardClick();
    void CallBack(bool isSuccess);
    PropertiesType RandomPropertiesType() const;

protected:
    void OnParam(const Params& p) override;
};

}
