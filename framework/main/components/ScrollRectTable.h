#pragma once
#include "engine/animation/tween.h"
#include "engine/lua/lua.h"
#include "engine/ui/controls/controls.h"

// The scripts' list: many rows, few tiles. A tile that leaves the view is bound to a row that enters it.
namespace UI::UGUIExtend {
using namespace engine;

// A tile with its named parts.
class ScrollRectItem : public Component {
public:
    List<std::string> names;  // of `monos`, in the same order
    Ref<RectTransform> rectTransform;
    List<Ref<SceneObject>> refers;
    Callback<void(std::string, Ref<ScrollRectItem>)> InvokeFunc;
    List<Ref<Object>> monos;
    Value data;  // for the scripts, like the next
    float fdata = 0;

    Ref<Object> Get(const std::string& name);
    Ref<Object> Get(int index);  // from 1
    void Deliver(const std::string& eName);
    int Length() const { return monos.count(); }

    void Awake() override;
    void OnDestroy() override;

private:
    Ref<Object> NotFound(const std::string& key);
};

// Rows are counted from 0 here and from 1 in Lua. Scrolling only queues tiles with their new rows; a few of them are placed
// and filled in each frame.
class ScrollRectTable : public Component {
public:
    enum class Direction { Down, Up, Right };
    enum class ANIM_TYPE { none, scale, rightToLeft, LeftToRight, downToUp, UpToDown };

    static std::string DataInsertStr, DataRemoveStr, DataGetLenStr;  // Lua, compiled when first needed
    static LuaFunction onDataInsert, onDataRemove, onScrollToComplete;
    static Callback<int(Value)> onGetLen;

    Direction direction = Direction::Down;
    Ref<RectTransform> moveContainer;  // moves with the view, and is as large as all rows
    Ref<ScrollRectItem> tileItem;      // the template
    Ref<SceneObject> emptyItem;        // shown when there are no rows
    LuaFunction onItemRender;          // (tile, row number, row) fills a tile
    LuaFunction onItemDispose;         // (tile, slot number)
    LuaFunction onPreRender;           // (tile, row number, row or nil) when a tile is bound
    LuaFunction onItemRenderComplete;
    Callback<void(Ref<ScrollRectItem>, int, LuaTable)> onItemRenderCS;
    bool isAutoSetPageSize = false;
    int pageSize = 5;  // tiles
    float renderPerFrames = 1;
    bool isInit = false;  // the page size was computed
    int columns = 0;      // 0: one row
    Vector2 padding;
    Vector3 tileSize{0, 0, 1};  // 0: the template's; a width up to 1 is a share of the table's
    LuaTable _data;
    int headIndex = 0, currFirstIndex = 0, lastHeadIndex = 0;
    List<Ref<ScrollRectItem>> repositionTileList;  // the slots
    List<int> repositionTileIndexList;             // the row of each; -1: free
    List<Ref<ScrollRectItem>> preRenderList;       // wait to be placed and filled
    List<int> preRepositionIntList;                // with these rows
    Vector3 dtmove, beginPosition, currPosition;
    ANIM_TYPE anim = ANIM_TYPE::none;
    bool mStarted = false;
    Rect itemRect;
    float renderframs = 0;

    int recordCount() const { return recordCount_; }
    LuaTable data() const { return _data; }
    void data(LuaTable v);
    void SetData(LuaTable data, int len);
    LuaTable GetDataFromIndex(int index);
    int GetIndex(Ref<ScrollRectItem> item);
    int InsertData(Value item, int index);
    int RemoveDataAt(int index);
    int RemoveChild(Ref<ScrollRectItem> item);

    void Refresh(int begin, int end);  // begin below 0: from the top; end -1: a page
    void Refresh(Ref<ScrollRectItem> item);
    void DoRefresh(int begin, int end);
    void Scroll(int newHead, bool force);
    void ScrollTo(int index);
    void Clear();
    void ClearPreRenderList();
    void ItemsDispose();
    void OnItemsDispose();
    void ItemDispose(Ref<ScrollRectItem> item, int index);

    void CalcBounds();
    void CalcPage();
    void SetRangeSymbol(int itemCount);
    void SetPageSize();
    void SetPosition(Ref<RectTransform> trans, int index);
    void ActAnimation(Ref<RectTransform> trans, float x, float y, float z);
    void PreRefresh(int i, int newHead, int curr, bool force);
    void GetItemAndSetPreRender(int reused, int i);
    void PreRender(Ref<ScrollRectItem> item, int index);
    void onLocalPreRender(Ref<ScrollRectItem> item, int index);
    void Render();
    void RenderItem();
    void CheckShowEmpty();

    void CopiedFrom(const Component& original) override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void FindParts();
    void EndFling();
    Value Row(int index) const;  // none beyond the last
    int RemoveRow(int index);
    void StopEntering(const Ref<RectTransform>& tile);
    int recordCount_ = 0;
    bool foundParts_ = false;  // already before the first frame
    std::map<Ref<RectTransform>, Tween> entering_;
};

}
