#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

// A view of pages: after a drag it glides to the nearest one.
class Pages : public Component {
public:
    float smooting = 5, normalSpeed = 5, highSpeed = 100;  // how fast it glides: now, as a rule, and in a jump
    int pageCount = 1;                                     // items on each
    Ref<SceneObject> listItem;
    float sensitivity = 0.03f;  // how far a drag is pushed on
    Ref<ScrollRect> sRect;
    int pageIndex = 0;             // the last one
    List<float> listPageValue{0};  // where they lie, from 0 to 1
    float m_targetPos = 0;
    int nowindex = 0;

    void ListPageValueInit();
    void BtnLeftGo() { Step(-1); }
    void BtnRightGo() { Step(1); }
    void Go(int page);
    void ToTarPage(float tarIndex) { StartRoutine(Jump(tarIndex)); }
    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void Update() override;

protected:
    virtual void Arrived(bool /*dragged*/) {}
    virtual float push() const { return sensitivity; }

private:
    void Step(int by);
    Routine Jump(float to);
    bool isDrag = false;
    float beginDragPos = 0;
};

// Of guns and of costumes: with dots, and the guns' title.
class ScrollHelper : public Pages {
public:
    void ShowNowPlayer() { Go(0), Arrived(true); }
    void OnEnable() override { StartRoutine(Begin(1.5f)); }
    void OnEndDrag(PointerEvent& event) override;

protected:
    void Arrived(bool dragged) override;
    Routine Begin(float after);
};
class ScrollHelper1 : public Pages {
public:
    void ShowNowPlayer() { Go(0); }
    void OnEnable() override { StartRoutine(Begin()); }

private:
    Routine Begin();
};

enum class ScrollType { page, buttom };

// Of the levels. It opens on the present one's.
class ScrollRectHelper : public Pages {
public:
    ScrollType scrollType{};
    List<Ref<SceneObject>> PageList;
    ScrollRectHelper() { sensitivity = 0.8f; }
    void ShowNow();
    void ShowNow2(int page) { Go(page); }
    void RefreshPage() { ShowOnly(PageList, nowindex); }

protected:
    float push() const override { return sensitivity / float(listPageValue.count()); }
    void Arrived(bool dragged) override;
};

class HistoryItem : public Component {
public:
    int index = 1;
    Ref<Text> lv;
};
// A page's button, with a line to the next one.
class ButtonItem : public Component {
public:
    int index = 0;
    Ref<SceneObject> gang, bg2;
    Ref<Image> noBg;
    void Inif(int number, bool last);
};

// All levels, sixteen on a page.
class HistoryDlg : public MonoSingleton<HistoryDlg, BaseDlg> {
public:
    Ref<Transform> content, buttomContentl;
    int itemNum = 50, pageNum = 0, nowPageId = 0;
    List<Ref<SceneObject>> pageLit, buttomLit;
    List<Ref<ScrollRectHelper>> scrollRectHelperList;

    void OnShow(Value obj) override;
    void Init();
    void ChangeSize(ScrollType scrollType, int page);
    void ClickClose();
    void OnDisable() override;
};

}
