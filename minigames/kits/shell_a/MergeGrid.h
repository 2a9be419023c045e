#pragma once
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/UIManager.h"

// A merge grid: numbered things in slots, of which two equal ones make the next. A game derives its own classes, and says in its
// MergeGrid what is saved and what a merge brings.
namespace shella {

class MergeItem;

// A slot.
class MergeSlot : public Component {
public:
    static constexpr int Empty = -2, Closed = -1;  // for a number: none, and a thing that no finger moves

    Ref<SceneObject> bg;       // lights up while an equal thing is dragged
    Ref<SceneObject> airPort;  // holds the thing, if there is one
    Ref<Image> img1, img2;     // two halves that meet in a merge
    Ref<ParticleSystem> particle;
    Ref<SceneObject> tankeObj;  // a thing's template
    bool isScale = false;       // a merged thing is popping

    bool IsEmpty() const { return airPort->transform->childCount() == 0; }
    bool IsNotEmpty() const { return !IsEmpty(); }
    int GetId() const;    // -2 when it is empty
    int PlaneID() const;  // -1 when it is empty
    virtual void SetId(int id);
    virtual void ShowMerge(Ref<MergeItem> item);  // with the one that was here, and is gone

protected:
    Ref<MergeItem> Put(int id);  // a new thing

private:
    friend class MergeGrid;
    Ref<MergeItem> Item() const;
    void Pop(Ref<MergeItem> item);
};

// Lays the slots out in centred rows.
class MergeLayout : public Component {
public:
    List<Ref<MergeSlot>> boxes;
    float w = 173, h = 173;  // of a slot

    void RefreshLayout();
    Ref<MergeSlot> GetEmptyBox() const;
    List<Ref<MergeSlot>> GetNotEmptyBox() const;
    void Awake() override;

protected:
    virtual bool fillsInOrder() const { return false; }  // else any empty one will do
};

// A thing, which a finger drags.
class MergeItem : public BaseImage {
public:
    Ref<Text> _id;
    Ref<SceneObject> levelBg;  // behind the number, hidden while it is dragged

    void Refresh() override { _id->text(std::to_string(id)); }
    void Awake() override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

private:
    friend class MergeGrid;
    friend MergeSlot;
    void MoveInto(Ref<Transform> holder);
    void Tint(Ref<SceneObject> target);
    void LetGo();  // no more marks of the drag
    void Drop(Ref<SceneObject> under);

    Ref<Transform> myParent;  // the holder that it came from
    Ref<CanvasGroup> cg;
    Ref<SceneObject> targetObj;  // tinted: the thing under the finger
    bool merges_ = false;        // it is already saved as the next one
};

// Fills the grid from what was saved, and saves it.
class MergeGrid : public Component {
public:
    Ref<MergeLayout> layoutBox;
    Ref<SceneObject> boxItem;  // a slot's template

    void LoadAirportInfo();
    Ref<MergeSlot> GetAirport(int index);
    bool CreatePlane(int id);
    List<Ref<MergeSlot>> CanMergePlane() const;
    void SaveSoon() { StartRoutine(OutTime1()); }
    Routine OutTime1();  // saves in the next frame
    virtual void SaveAirInfo();

    void Awake() override { Copy::Of(*this).grid = this; }
    void OnDisable() override;  // what a finger still drags goes back

protected:
    friend MergeSlot;
    friend MergeItem;
    virtual List<int>& Saved() const = 0;          // the number in each slot
    virtual void TellDrag(bool begins) const = 0;  // for the recycle area
    virtual bool Merges(int) const { return true; }
    virtual void OnMerge(int) {}     // two of this number have met
    virtual void OnMerged(int) = 0;  // the next one is there
    virtual void OnRecycled(int) {}
    virtual void OnDropped(int, Ref<SceneObject>) {}  // back in its slot, as it was let go over something else, or over nothing

private:
    Ref<MergeItem> dragged_;
};

// Takes what is dropped on it.
class RecycleArea : public Component {
public:
    Ref<Animator> delArea;
    void ShowDel() { Show("DelArea", dragScale, 1); }
    void HideDel() { Show("DelAreaIlde", restScale, 0.7f); }

protected:
    float dragScale = 1, restScale = 0.8f;

private:
    void Show(const char* state, float scale, float alpha);
};

// By the game's events. A template has its own class: class DelArea : public shella::RecycleAreaOf<EventKey> {};
template<class EventKey> class RecycleAreaOf : public RecycleArea {
public:
    void OnEnable() override {
        auto& events = *Copy::Of(*this).events;
        events.AddEvent(EventKey::EventShowDel, Do(&RecycleArea::ShowDel));
        events.AddEvent(EventKey::EventHideDel, Do(&RecycleArea::HideDel));
        HideDel();
    }
    void OnDisable() override {
        const auto events = Copy::Of(*this).events;
        if (!events) return;
        events->DelEvent(EventKey::EventShowDel, Do(&RecycleArea::ShowDel));
        events->DelEvent(EventKey::EventHideDel, Do(&RecycleArea::HideDel));
    }

private:
    Callback<void()> Do(void (RecycleArea::*f)()) { return {static_cast<RecycleArea*>(this), f}; }
};

}
