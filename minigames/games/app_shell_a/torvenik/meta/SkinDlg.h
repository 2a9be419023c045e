#pragma once
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"
#include "minigames/kits/shell_a/Pages.h"

namespace TorvenikEnter {

// A hero in the gallery.
class SkinItem : public Component {
public:
    Ref<Transform> center;  // raised for the one that is worn
    int id = 0;
    Ref<SceneObject> lockObj, select, use;
    Ref<Animation> lockAnim;
    Ref<ParticleSystem> lock_1;
    void Init();
    void BtnClickList(Ref<SceneObject> button);
    void UnLock();
};

// A gallery of the heroes, where they can be bought. Only the main layer opens it.
class SkinDlg : public MonoSingleton<SkinDlg, BaseDlg> {
public:
    Ref<Image> weapIcon;
    List<Ref<Sprite>> weapIconList;
    Ref<Button> buyBtn;
    Ref<Text> butPricet, playerName;
    List<Ref<SkinItem>> skinItemList;
    Ref<SceneObject> selectBtn, playBtn, sing_In;  // the last: this hero comes with the sign-in
    Ref<Transform> use, scroll_View;               // the mark of the one that is worn
    int index = 0;

    void OnShow(Value obj) override;
    void Select(int id, bool unlockBool, Callback<void()> callBack);
    void BtnClickList(Ref<SceneObject> button);
    void Start() override;

private:
    Callback<void()> BuyBack;
};

// A row of pages, with marks that tell which is shown.
class ScrollRectHelper : public shella::Pages {
public:
    List<Ref<SceneObject>> PageList;

    ScrollRectHelper() { sensitivity = 0.11f; }
    void ShowNowPlayer(int page);
    void RefreshPage() { ShowOnly(PageList, nowindex); }
    void Awake() override { ListPageValueInit(); }

private:
    void Arrived(bool dragged) override {
        if (dragged) RefreshPage();
    }
};

}
