#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"
#include "minigames/kits/shell_a/Pages.h"

namespace QuistamEnter {
using shella::Pages;

// Of guns and of costumes: with dots, and the guns' title.
class ScrollHelper : public Pages {
public:
    void ShowNowPlayer() {
        Go(0);
        Arrived(true);
    }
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
