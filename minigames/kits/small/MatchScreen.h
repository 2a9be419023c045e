#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/graphic.h"

namespace kits {
using namespace engine;

// A player's name and count: over its head, or at the screen's edge with an arrow that points to it.
class NameTag : public Component {
public:
    Ref<CanvasGroup> mContent;    // all of it
    Ref<CanvasGroup> mNameGroup;  // what only shows over a head
    Ref<Image> mDirImg;           // the arrow; it points down
    Ref<Text> mNameTxt, mCountTxt;
    int mCellNum = 0;

    Color InfoColor() const { return mDirImg->color(); }
    void InfoColor(Color v);
    const std::string& PlayerName() const { return mNameTxt->text(); }
    void PlayerName(const std::string& v) { mNameTxt->text(v); }
    int CellNum() const { return mCellNum; }
    void CellNum(int v);
    bool IsVisible() const { return mContent->alpha > 0; }
    void IsVisible(bool v);

    void PutOverHead(Vector2 place);
    void PutAtEdge(float angle, Vector2 place);
};

// The screen of an arena's match: its clock, a tag for each player, who leads, and the fireworks of a win.
class MatchScreen : public Component {
public:
    static constexpr const char* ATTR_INT_TIME = "TimeVal";

    Ref<RectTransform> mUITrans;    // the area for tags
    Ref<Camera> mUICamera;          // of the canvas; none for an overlay
    Ref<NameTag> mDefaultNameInfo;  // the first idle tag; the others are copies
    Ref<Text> mTimeTxt;
    Ref<Animator> mTimeAnimator;  // hears the seconds left as "TimeVal"
    Ref<SceneObject> mVictoryFx;
    int mRemainTime = 0;    // seconds
    float mElpaseTime = 0;  // of the one that is running
    int mPlayerID = 0;
    List<Ref<NameTag>> mNameInfoCacheList;             // the idle tags
    std::map<int, Ref<NameTag>> mNameInfoBindingDict;  // the others, by their players' objects

    void Awake() override;
    void RegisterPlayerInfoItem(int id, const std::string& playerName, Color color, bool isPlayer);
    void RemovePlayerInfoItem(int id);
    void UpdateTimeTxt();
    virtual void PlayVictoryEffect(Callback<void()> completion);  // called after two seconds
    virtual void UpdateRankItem() = 0;                            // runs when a count has changed

protected:
    bool Tick();                         // a frame of the clock; true when it reaches 0
    List<Ref<NameTag>> Ranking() const;  // the most first; the finger's player before its equals
    Ref<NameTag> PlayerTag() const;
    Vector2 ToLocal(Vector2 screenPoint) const;

    // Moves a player's tag; none when it has no tag.
    Ref<NameTag> PlaceTag(int id, Vector2 screenPoint, int count);
    virtual Vector2 AtEdge(Vector2 place) const;  // a place beyond the area, brought in
};

// The place within the rectangle, that far from its edges, that is nearest.
Vector2 Within(Rect area, float margin, Vector2 place);
float AngleOf(Vector2 direction);  // from the right, anticlockwise

}
