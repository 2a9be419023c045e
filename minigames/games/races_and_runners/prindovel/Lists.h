#pragma once
#include "minigames/games/races_and_runners/prindovel/LevelData.h"
#include "minigames/games/races_and_runners/prindovel/Screens.h"

// The level list and the result screen. The host has its own, so nothing opens these.
namespace Prindovel {

class RoleCamera : public Component {};  // marks the camera that shows the cat beside the level list

// A level in a list.
class LevelItem : public Component {
public:
    Ref<Image> bgImage, iconImage;
    Ref<Text> nameText, authorText;
    Ref<Image> difficultyImage;
    List<Ref<SceneObject>> stars;
    List<Ref<Sprite>> bgSprites;  // of even and odd rows
    List<Ref<Sprite>> difficultySprites, iconSprites;
    LevelInfo levelInfo;
    int levelIndex = 0;

    virtual void SetLevelInfo(const LevelInfo& info, int index);
    virtual void OnClick() {}
};
class MainLevelItem : public LevelItem {
public:
    void OnClick() override;
};
class ResultLevelItem : public LevelItem {
public:
    void OnClick() override;
};

// The entries of a list: the one in the template, then copies of it.
void Fill(List<Ref<LevelItem>>& items, Ref<LevelItem> model, const List<std::pair<LevelInfo, int>>& levels);

class UIMain : public UIScreen<UIMain> {
public:
    Ref<LevelItem> originItem;
    Ref<RoleCamera> roleCamera;
    List<Ref<LevelItem>> items;

    void OnInitByCreate() override;
    void OnDialogBecameVisible(OpenParam param) override;
    void OnBackPressed() override { roleCamera->object->SetActive(false); }
    void OnClick() {}
};

struct UIResultOpenParam : IUIOpenParam {
    bool isPass = false;
};

// Only here is what the player has reached stored.
class UIResult : public UIScreen<UIResult> {
public:
    List<Ref<SceneObject>> starObjs;
    Ref<Text> scoreText, nameText;
    Ref<Transform> backObj, nextObj, retryObj;
    Ref<Text> caromText, hitText, missText;
    List<Ref<LevelItem>> items;
    Ref<LevelItem> originItem;

    void OnDialogBecameVisible(OpenParam param) override;
    void OnClickRetry();
    void OnClickNext();  // the last level again
    void OnClickBack();
};

}
