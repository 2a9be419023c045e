#pragma once
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"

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

// Lets a row of pages snap to one of them.
class ScrollRectHelper : public Component {
public:
    float normalSpeed = 5, highSpeed = 100;
    int pageCount = 1;  // children of a page
    Ref<Transform> listItem;
    float sensitivity = 0.11f;
    List<Ref<SceneObject>> PageList;  // marks the page
    int nowindex = 0;

    void BtnLeftGo() { Turn(-1); }
    void BtnRightGo() { Turn(1); }
    void ShowNowPlayer(int page);
    Routine ToTarPage(int page);
    void RefreshPage() { ShowOnly(PageList, nowindex); }
    void Awake() override;
    void Update() override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

private:
    void Turn(int by);
    float PlaceOf(int page) const { return pages_ > 1 ? float(page) / float(pages_ - 1) : 0; }

    Ref<ScrollRect> sRect;
    int pages_ = 1;
    float smooting = 0, m_targetPos = 0, beginDragPos = 0;
    bool isDrag = false;
};

}
