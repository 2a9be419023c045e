#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

// What appears over the scene and goes by itself.
namespace ZelvorinEnter {

class ShowCutHpUI : public Component {
public:
    Ref<Text> scoreNum;
    void ShowCutHp(int num) { scoreNum->text("-" + Common::ConvertIntToString(num)); }
};
class ShowComboUI : public Component {
public:
    Ref<Text> numT;
    void ShowNum(int num) { numT->text(std::to_string(num)); }
};
class ShowInspireTipUI : public Component {  // praise
public:
    List<Ref<Image>> images;
    void ShowImage(int index);  // from 1
};
class AddRankHint : public Component {  // the sign of a new floor
public:
    Ref<Text> hintText;
    void ShowText(const std::string& rankStr) { hintText->text(rankStr); }
};

// Hides or removes its object after a while.
class DieTimer : public Component {
public:
    bool isHide = false;
    float dieTime = 1;

    void Hide() { object->SetActive(false); }
    void OnEnable() override { _curTime = 0; }
    void Update() override;

private:
    float _curTime = 0;
};

class ShowDynamicTextMgr : public WithInstance<ShowDynamicTextMgr> {
public:
    Ref<SceneObject> cutHpPrefab, comboPrefab, InspireTipGo, hintTextGo, cutPowGo, rankHintGo;

    void ShowCutHp(int num, Ref<Transform> tf);
    void ShowCombo(int num);
    void ShowCoinEffect(Ref<Transform> tf);
    void ShowEatCoinEffect(Ref<Transform> tf);
    void ShowInspireTip(int count);
    void ShowHintText(const std::string& textStr);
    void ShowCutPowHint();
    void ShowRankHint(const std::string& str);
    void Update() override;  // developers' keys

private:
    Ref<SceneObject> Add(Ref<SceneObject> prefab, Vector2 at, float scale = 1);

    Ref<SceneObject> comboGo, inspireTipGo;  // the present ones
};
void ShowHint(const std::string& text);  // a rising line; nothing without a manager

// ---- icons that fly to a counter -------------------------------------------------------------------------------------------------------

struct UIAnimItemInfo {
    Ref<SceneObject> itemPrefab;
    int num = 0;
    float radiusMin = 0, radiusMax = 0;  // of the ring in which they spring out
    Ref<SceneObject> endPositionGo;      // the counter
    List<Ref<SceneObject>> storage;      // those that have landed
};

class UIAnimItem : public Component {};  // an icon may carry it; it does nothing

class IconBursts : public Component {
public:
    UIAnimItemInfo mianWindowInfo, killEnemyInfo, resultDlgInfo, getPowNumInfo, eatGoldInfo;

    void CreateGoldEffect();
    void CreateGoldEffectFrom(Vector3 startPos);
    void ResultCreateGoldEffect(Vector3 startPos);
    void CreatePowNumEffect();
    void CreateEatGoldEffect(Vector3 startPos);
    Vector3 WorldToScreen(Ref<Transform> trans) const { return CanvasPoint(transform, trans->position()); }

private:
    void CreateEffect(UIAnimItemInfo& info, Vector3 startPos);
    void Landed(UIAnimItemInfo& info, Ref<SceneObject> icon);
    Vector3 StartOf(const UIAnimItemInfo& info) const;

    bool isScaleCoin = false;  // a counter is pulsing
};
class UIAnimPool : public WithInstance<UIAnimPool, IconBursts> {};        // of the screens,
class UIAnimaPool_2 : public WithInstance<UIAnimaPool_2, IconBursts> {};  // and of the run

}
