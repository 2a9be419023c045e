#pragma once
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"

// The merge grid: numbered boards, of which two equal ones make the next. Each merge gives the next run a tile to begin with.
namespace GastrelEnter {

// A slot.
class Box : public Component {
public:
    Ref<SceneObject> bg;       // lights up while an equal board is dragged
    Ref<SceneObject> airPort;  // holds the board, if there is one
    Ref<Image> img1, img2;     // two halves that meet in a merge
    Ref<ParticleSystem> particle;
    Ref<SceneObject> tankeObj;  // a board's template
    bool isScale = false;       // a merged board is popping

    bool IsEmpty() const { return airPort->transform->childCount() == 0; }
    bool IsNotEmpty() const { return !IsEmpty(); }
    int GetId() const;    // -2 when it is empty
    int PlaneID() const;  // -1 when it is empty
    void SetId(int id);
    void ShowMerge(Ref<class DragOnPic> board);

private:
    void Pop(Ref<DragOnPic> board);
};

// Lays the slots out in centred rows.
class LayoutBox : public MonoSingleton<LayoutBox> {
public:
    List<Ref<Box>> boxes;
    float w = 173, h = 173;  // of a slot

    void RefreshLayout();
    Ref<Box> GetEmptyBox() const;  // any one
    List<Ref<Box>> GetNotEmptyBox() const;
    void Awake() override;
};

// A board, which a finger drags.
class DragOnPic : public shella::BaseImage {
public:
    Ref<Text> _id;
    Ref<SceneObject> levelBg;  // behind the number, hidden while it is dragged

    void Refresh() override { _id->text(std::to_string(id)); }
    void Awake() override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

private:
    void MoveInto(Ref<Transform> holder);
    void Tint(Ref<SceneObject> target);
    void Drop(Ref<SceneObject> under);
    void AdUpBack(Ref<SceneObject> equal);

    Ref<Transform> myParent;  // the holder that it came from
    Ref<CanvasGroup> cg;
    Ref<SceneObject> targetObj;  // tinted: the board under the finger
};

// Takes what is dropped on it.
class DelArea : public Component {
public:
    Ref<Animator> delArea;
    void ShowDel() { Show("DelArea", 1, 1); }
    void HideDel() { Show("DelAreaIlde", 0.8f, 0.7f); }
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show(const char* state, float scale, float alpha);
};

// Fills the grid from what was saved, and saves it.
class AirportManager : public Component {
public:
    static inline Ref<AirportManager> Instance;
    Ref<LayoutBox> layoutBox;
    Ref<SceneObject> boxItem;  // a slot's template

    void LoadAirportInfo();
    Ref<Box> GetAirport(int index);
    bool CreatePlane(int id);
    List<Ref<Box>> CanMergePlane() const;
    void SaveSoon() { StartRoutine(OutTime1()); }
    void SaveAirInfo();

    void Awake() override { Instance = this; }
    void OnDestroy() override;

private:
    Routine OutTime1();
};

void BuyBoard();  // a new one, from the allowance

}
