#include "framework/main/components/ScrollRectTable.h"

#include "engine/animation/tween-span.h"
#include "engine/core/begins-anew.h"
#include "engine/math/usable.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/main/utility/Utility.h"

using namespace engine;

DESCRIBE(UI::UGUIExtend::ScrollRectItem, Component) {
    FIELDS(names, rectTransform, refers, InvokeFunc, monos, data, fdata)
    VIEWS(Length)
    OVERLOAD(Get, Ref<Object>(const std::string&))
    OVERLOAD(Get, Ref<Object>(int))
    METHODS(Deliver)
}
DESCRIBE(UI::UGUIExtend::ScrollRectTable::Direction) { VALUES(Down, Up, Right) }
DESCRIBE(UI::UGUIExtend::ScrollRectTable::ANIM_TYPE) { VALUES(none, scale, rightToLeft, LeftToRight, downToUp, UpToDown) }
DESCRIBE(UI::UGUIExtend::ScrollRectTable, Component) {
    STATICS(DataInsertStr, DataRemoveStr, DataGetLenStr, onDataInsert, onDataRemove, onScrollToComplete, onGetLen)
    FIELDS(direction, moveContainer, tileItem, emptyItem, isAutoSetPageSize, pageSize, renderPerFrames, columns, padding, tileSize, anim)
    FIELDS(repositionTileList, repositionTileIndexList)  // a copy has the copied tiles
    STATE(onItemRender, onItemDispose, onPreRender, onItemRenderComplete, onItemRenderCS, isInit, _data, headIndex, currFirstIndex,
          lastHeadIndex)
    STATE(preRenderList, preRepositionIntList)
    STATE(dtmove, beginPosition, currPosition, mStarted, itemRect, renderframs)
    VIEWS(data, recordCount)
    OVERLOAD(Refresh, void(int, int))
    OVERLOAD(Refresh, void(Ref<UI::UGUIExtend::ScrollRectItem>))
    METHODS(SetData, GetDataFromIndex, GetIndex, InsertData, RemoveDataAt, RemoveChild, DoRefresh, Scroll, ScrollTo, Clear,
            ClearPreRenderList)
    METHODS(ItemsDispose, OnItemsDispose, ItemDispose, CalcBounds, CalcPage, SetRangeSymbol, SetPageSize, SetPosition, ActAnimation)
    METHODS(PreRefresh, GetItemAndSetPreRender, PreRender, onLocalPreRender, Render, RenderItem, CheckShowEmpty)
}

namespace UI::UGUIExtend {

// ---- a tile --------------------------------------------------------------------------------------------------------------------

void ScrollRectItem::Awake() {
    REPLACEABLE(Awake);
    if (!rectTransform) rectTransform = As<RectTransform>(transform);
}
void ScrollRectItem::OnDestroy() {
    REPLACEABLE(OnDestroy);
    InvokeFunc = {};
}
Ref<Object> ScrollRectItem::Get(const std::string& name) {
    REPLACEABLE(Get, name);
    int at = names.IndexOf(name);
    return at >= 0 ? Get(at + 1) : NotFound(name);
}
Ref<Object> ScrollRectItem::Get(int index) {
    REPLACEABLE(Get, index);
    return index >= 1 && index <= monos.count() ? monos[index - 1] : NotFound(std::to_string(index));
}
Ref<Object> ScrollRectItem::NotFound(const std::string& key) {
    if (Dravo::Script::Utility::IsInEditor())
        Dravo::Base::GameObjectPool::PrintWarning(name() + "ScrollRectItem : not found the key [" + key + "]");
    return {};
}
void ScrollRectItem::Deliver(const std::string& eName) {
    REPLACEABLE(Deliver, eName);
    InvokeFunc.Try(eName, Ref(this));
}

// ---- rows ----------------------------------------------------------------------------------------------------------------------

std::string ScrollRectTable::DataInsertStr =
    "return function(data,index,script)\r\n      if script.data==nil then script.data={} end\r\n      "
    "table.insert(script.data,index,data)\r\n  end";
std::string ScrollRectTable::DataRemoveStr = "return function(data,index,script)\r\n      table.remove(data,index)\r\n  end";
std::string ScrollRectTable::DataGetLenStr = "onGetLen = function(data)\r\n      return data and #data\r\n  end";
LuaFunction ScrollRectTable::onDataInsert, ScrollRectTable::onDataRemove, ScrollRectTable::onScrollToComplete;
Callback<int(Value)> ScrollRectTable::onGetLen;

static LuaFunction madeInsert, madeRemove;  // compiled here, not the scripts' own

static const BeginsAnew functions(ScrollRectTable::onDataInsert, ScrollRectTable::onDataRemove, ScrollRectTable::onScrollToComplete,
                                  ScrollRectTable::onGetLen, madeInsert, madeRemove);

static void Make(LuaFunction& function, LuaFunction& made, const std::string& source, const char* name) {
    auto* lua = function ? nullptr : Dravo::Script::LuaEnvironment::LuaEnv();
    if (!lua) return;
    auto result = lua->Run(source, name);
    if (auto* f = result.empty() ? nullptr : result[0].If<LuaFunction>()) function = made = *f;
}

void ScrollRectTable::data(LuaTable v) {
    REPLACEABLE(data, v);
    _data = v;
    Clear();
    CalcBounds();
    CalcPage();
}
void ScrollRectTable::SetData(LuaTable data, int len) {
    REPLACEABLE(SetData, data, len);
    _data = data;
    Clear();
    CalcBounds();
    recordCount_ = len;
    SetRangeSymbol(len);
}
Value ScrollRectTable::Row(int index) const { return _data && index < recordCount_ ? _data.Get(index + 1) : Value(); }
LuaTable ScrollRectTable::GetDataFromIndex(int index) {
    REPLACEABLE(GetDataFromIndex, index);
    return _data ? _data.Get<LuaTable>(index + 1) : LuaTable();
}
int ScrollRectTable::GetIndex(Ref<ScrollRectItem> item) {
    REPLACEABLE(GetIndex, item);
    int slot = item ? repositionTileList.IndexOf(item) : -1;
    return slot < 0 ? -1 : repositionTileIndexList[slot];
}

void ScrollRectTable::CalcPage() {
    REPLACEABLE(CalcPage);
    if (!onGetLen)
        if (auto* lua = _data ? Dravo::Script::LuaEnvironment::LuaEnv() : nullptr) {
            lua->Run(DataGetLenStr, "Init");
            onGetLen = lua->globals().Get<Callback<int(Value)>>("onGetLen");
        }
    recordCount_ = _data && onGetLen ? onGetLen(_data) : 0;
    SetRangeSymbol(recordCount_);
}
int ScrollRectTable::InsertData(Value item, int index) {
    REPLACEABLE(InsertData, item, index);
    if (index < 0 || index >= recordCount_) index = recordCount_;
    Make(onDataInsert, madeInsert, DataInsertStr, "onDataInsert");
    if (onDataInsert) LuaFunction(onDataInsert).Call({item, index + 1, Ref(this)});
    CalcPage();
    return index;
}
int ScrollRectTable::RemoveDataAt(int index) {
    REPLACEABLE(RemoveDataAt, index);
    return index < 0 || index >= recordCount_ ? -1 : RemoveRow(index);
}
int ScrollRectTable::RemoveRow(int index) {
    Make(onDataRemove, madeRemove, DataRemoveStr, "onDataRemove");
    if (onDataRemove) LuaFunction(onDataRemove).Call({_data, index + 1, Ref(this)});
    CalcPage();
    return index;
}
int ScrollRectTable::RemoveChild(Ref<ScrollRectItem> item) {
    REPLACEABLE(RemoveChild, item);
    int index = GetIndex(item);
    return index < 0 ? index : RemoveRow(index);
}

// ---- sizes and places ----------------------------------------------------------------------------------------------------------

void ScrollRectTable::CalcBounds() {
    REPLACEABLE(CalcBounds);
    auto tile = tileItem ? tileItem->rectTransform : Ref<RectTransform>();
    if (!tile) return;
    Vector2 own = tile->sizeDelta();
    float width = tileSize.x, height = tileSize.y > 0 ? tileSize.y : own.y;
    if (width <= 0) width = own.x;
    else if (width <= 1) {
        auto table = As<RectTransform>(transform);
        width *= table ? table->rect().width : 0;
        tile->sizeDelta({width, own.y});
    }
    constexpr float Stretched = 0.001f;
    Vector2 spread = tile->anchorMin() - tile->anchorMax() + Vector2::one;
    if (moveContainer) {
        Rect room = moveContainer->rect();
        if (columns == 1 && spread.x <= Stretched) {
            width = room.width;
            if (height <= 0) height = room.height;
        } else if (columns == 0 && spread.y <= Stretched) {
            height = room.height;
            if (width <= 0) width = room.width;
        }
    }
    itemRect = {0, 0, width, height};
}

void ScrollRectTable::SetRangeSymbol(int itemCount) {
    REPLACEABLE(SetRangeSymbol, itemCount);
    if (!moveContainer) return;
    float w = itemRect.width, h = itemRect.height, px = padding.x, py = padding.y, n = float(itemCount), x, y;
    bool right = direction == Direction::Right;
    if (columns == 0) {
        x = right ? w + 2 * px : px + (w + px) * n;
        y = right ? py + (h + py) * n : h + 2 * py;
    } else {
        float lines = float((itemCount + columns - 1) / columns), across = float(columns);
        x = px + (w + px) * (right ? lines : across);
        y = py + (h + py) * (right ? across : lines);
        if (direction == Direction::Up) y = -y;
    }
    moveContainer->pivot({0, 1});
    moveContainer->SetSizeKeepingAnchors(0, x);
    moveContainer->SetSizeKeepingAnchors(1, y);
}
void ScrollRectTable::SetPageSize() {
    REPLACEABLE(SetPageSize);
    if (isInit || !isAutoSetPageSize) return;
    auto view = GetComponentInParent<ScrollRect>();
    float tile = tileItem && tileItem->rectTransform ? tileItem->rectTransform->sizeDelta().y : 0;
    if (!view || tile == 0) return;
    pageSize = std::abs(columns * FloorToInt(As<RectTransform>(view->transform)->rect().height / tile)) + 2 * columns;
    isInit = true;
}

void ScrollRectTable::SetPosition(Ref<RectTransform> trans, int index) {
    REPLACEABLE(SetPosition, trans, index);
    if (!trans) return;
    StopEntering(trans);
    if (trans->parent() != transform) trans->SetParent(transform, false);
    float w = itemRect.width, h = itemRect.height, px = padding.x, py = padding.y, x, y;
    if (columns == 0) {
        x = px + ((direction == Direction::Right ? h : w) + px) * float(index) + w / 2;
        y = -py - h / 2;
    } else {
        float r = float(index / columns), k = float(index % columns);
        x = px + (w + px) * (direction == Direction::Right ? r : k) + w / 2;
        y = direction == Direction::Right ? py - (h + py) * k - h / 2 : py + (h + py) * r + h / 2;
        if (direction == Direction::Down) y = -y;
    }
    const auto coming = Tweens::AtHome();
    float z = trans->localPosition().z;
    trans->localPosition({x, y, z});
    ActAnimation(trans, x, y, z);
}

void ScrollRectTable::ActAnimation(Ref<RectTransform> trans, float x, float y, float z) {
    REPLACEABLE(ActAnimation, trans, x, y, z);
    constexpr float Time = 0.2f;
    if (!mStarted || anim == ANIM_TYPE::none) return;
    try {
        if (anim == ANIM_TYPE::scale) {
            trans->localScale(Vector3::one * 0.8f);
            entering_[trans] = Tweens::ScaleTo(trans, 1, Time).SetEase(Ease::OutBack);
            return;
        }
        bool across = anim == ANIM_TYPE::rightToLeft || anim == ANIM_TYPE::LeftToRight;
        float from = across ? 100.f : 200.f;
        if (anim == ANIM_TYPE::rightToLeft || anim == ANIM_TYPE::downToUp) from = -from;
        trans->localPosition({across ? x + from : x, across ? y : y + from, z});
        entering_[trans] = (across ? Tweens::LocalMoveX(trans, x, Time) : Tweens::LocalMoveY(trans, y, Time)).SetEase(Ease::OutQuart);
    } catch (const std::exception& e) {
        LogWarning(std::string("Tweens: the move of a tile failed>>>>>") + e.what());
    }
}
void ScrollRectTable::StopEntering(const Ref<RectTransform>& tile) {  // or it would draw a hidden tile back into view
    auto running = entering_.find(tile);
    if (running == entering_.end()) return;
    if (running->second.active()) {
        running->second.Kill();
        if (tile) tile->localScale(Vector3::one);
    }
    entering_.erase(running);
}

// ---- binding -------------------------------------------------------------------------------------------------------------------

void ScrollRectTable::Scroll(int newHead, bool force) {
    REPLACEABLE(Scroll, newHead, force);
    newHead = Clamp(newHead, 0, std::max(recordCount_, 0));
    if (newHead == currFirstIndex && !force) return;
    for (int i = newHead; i < newHead + Bounded(pageSize); ++i) PreRefresh(i, newHead, currFirstIndex, force);
    currFirstIndex = newHead;
}

void ScrollRectTable::PreRefresh(int i, int newHead, int curr, bool force) {
    REPLACEABLE(PreRefresh, i, newHead, curr, force);
    SetPageSize();
    if (repositionTileList.count() < pageSize && tileItem) {
        auto tile = Instantiate(tileItem, transform);
        if (const auto& rect = tile->rectTransform) {  // at the content's upper left corner it stays when that grows
            Vector2 low = rect->anchorMin(), high = rect->anchorMax();
            if (low.x == high.x) low.x = high.x = 0;
            if (low.y == high.y) low.y = high.y = 1;
            rect->anchorMin(low);
            rect->anchorMax(high);
        }
        repositionTileList.push_back(tile);
        repositionTileIndexList.push_back(-1);
    }
    const bool bound = curr <= i && i < curr + pageSize;
    if (bound && !force) return;
    // A row that enters takes the tile of one that left: scrolling on, the first new one that of the last.
    GetItemAndSetPreRender(bound ? i : newHead + curr + pageSize - 1 - i, i);
}
void ScrollRectTable::GetItemAndSetPreRender(int reused, int i) {
    REPLACEABLE(GetItemAndSetPreRender, reused, i);
    int slot = reused >= 0 ? repositionTileIndexList.IndexOf(reused) : -1;
    if (slot < 0) slot = repositionTileIndexList.IndexOf(-1);
    if (slot < 0) return;
    auto tile = repositionTileList[slot];
    repositionTileIndexList[slot] = i;
    if (int waits = preRenderList.IndexOf(tile); waits >= 0) preRepositionIntList[waits] = i;
    else {
        preRenderList.push_back(tile);
        preRepositionIntList.push_back(i);
    }
    PreRender(tile, i);
}
void ScrollRectTable::PreRender(Ref<ScrollRectItem> item, int index) {
    REPLACEABLE(PreRender, item, index);
    if (!item) return;
    StopEntering(item->rectTransform);
    if (onPreRender) LuaFunction(onPreRender).Call({item, index + 1, Row(index)});
    else onLocalPreRender(item, index);
}
void ScrollRectTable::onLocalPreRender(Ref<ScrollRectItem> item, int index) {
    REPLACEABLE(onLocalPreRender, item, index);
    constexpr float OutOfSight = -10000;
    const auto coming = Tweens::AtHome();
    Vector3 p = item->transform->localPosition();
    item->transform->localPosition({OutOfSight, p.y, p.z});
}

void ScrollRectTable::Refresh(int begin, int end) {
    REPLACEABLE(Refresh, begin, end);
    if (!mStarted) return;
    if (begin < 0) {
        if (moveContainer) moveContainer->anchoredPosition(beginPosition);
        EndFling();
        currFirstIndex = lastHeadIndex = 0;  // a script may scroll back to where it was in this very frame
        ClearPreRenderList();
        for (auto& row : repositionTileIndexList)
            if (row >= pageSize) row = -1;  // else no tile is free for the first rows
        Scroll(0, true);
    } else {
        begin = Clamp(begin, currFirstIndex, currFirstIndex + pageSize);
        if (end == -1) end = begin + pageSize;
        DoRefresh(begin, std::min(end, recordCount_));
        for (int i = 0; i < repositionTileList.count(); ++i)  // rows that are gone
            if (repositionTileIndexList[i] >= recordCount_) PreRender(repositionTileList[i], repositionTileIndexList[i]);
    }
    CheckShowEmpty();
}
void ScrollRectTable::DoRefresh(int begin, int end) {
    REPLACEABLE(DoRefresh, begin, end);
    const int first = std::max(begin, currFirstIndex);
    const auto count = int(std::clamp<int64_t>(int64_t(end) - first + 1, 0, INT32_MAX));
    for (int i = 0; i < Bounded(count); ++i) PreRefresh(first + i, currFirstIndex, currFirstIndex, true);
}
void ScrollRectTable::Refresh(Ref<ScrollRectItem> item) {
    REPLACEABLE(Refresh, item);
    if (int index = GetIndex(item); index >= 0) PreRefresh(index, currFirstIndex, currFirstIndex, true);
}
void ScrollRectTable::EndFling() {  // or the list would glide on from where it was put
    if (auto view = GetComponentInParent<ScrollRect>(); view && view->content == moveContainer) view->StopMovement();
}
void ScrollRectTable::CheckShowEmpty() {
    REPLACEABLE(CheckShowEmpty);
    if (emptyItem) emptyItem->SetActive(recordCount_ <= 0);
}

void ScrollRectTable::ScrollTo(int index) {
    REPLACEABLE(ScrollTo, index);
    if (!mStarted && !std::exchange(foundParts_, true)) {
        FindParts();
        CalcBounds();
    }
    if (moveContainer) {
        float w = itemRect.width + padding.x, h = itemRect.height + padding.y;
        float i = float(index), q = columns ? std::trunc(i / float(columns)) : 0;
        Vector3 to = beginPosition;
        if (columns == 0 && direction == Direction::Right) to.y -= h * i;
        else if (columns == 0) to.x -= w * i;
        else if (direction == Direction::Right) to.x += w * q + w;
        else if (direction == Direction::Down) to.y = std::fabs(h * q + to.y + padding.y);
        else to.y -= h * q + h;
        moveContainer->localPosition(to);
        EndFling();
    }
    if (onScrollToComplete) LuaFunction(onScrollToComplete).Call();
}

// ---- filling -------------------------------------------------------------------------------------------------------------------

void ScrollRectTable::Render() {
    REPLACEABLE(Render);
    if (preRenderList.empty()) return;
    auto tile = preRenderList.Take(0);
    int row = preRepositionIntList.Take(0);
    if (!tile || row >= recordCount_) return;
    SetPosition(tile->rectTransform, row);
    if (onItemRender) LuaFunction(onItemRender).Call({tile, row + 1, Row(row)});
    if (onItemRenderCS) onItemRenderCS(tile, row + 1, GetDataFromIndex(row));
}
void ScrollRectTable::RenderItem() {
    REPLACEABLE(RenderItem);
    if (renderPerFrames < 1) {
        renderframs += renderPerFrames;
        if (renderframs >= 1) {
            renderframs = 0;
            Render();
        }
    } else
        for (int done = 0; float(done) < renderPerFrames && !preRenderList.empty(); ++done) Render();
    if (onItemRenderComplete) LuaFunction(onItemRenderComplete).Call();
}

// ---- life ----------------------------------------------------------------------------------------------------------------------

void ScrollRectTable::CopiedFrom(const Component& original) {  // which may be scrolled
    auto& o = static_cast<const ScrollRectTable&>(original);
    if (o.mStarted && moveContainer && moveContainer != o.moveContainer) moveContainer->anchoredPosition(o.beginPosition);
}
void ScrollRectTable::FindParts() {
    if (!moveContainer) moveContainer = As<RectTransform>(transform);
    if (!tileItem) tileItem = GetComponentInChildren<ScrollRectItem>(true);
    if (tileItem && !tileItem->rectTransform) tileItem->rectTransform = As<RectTransform>(tileItem->transform);
    if (!moveContainer) return;
    beginPosition = moveContainer->anchoredPosition();
    moveContainer->pivot({0, 1});
}
void ScrollRectTable::Start() {
    REPLACEABLE(Start);
    mStarted = true;
    if (!std::exchange(foundParts_, false)) FindParts();
    if (moveContainer) PreRender(tileItem, 0);
    CalcBounds();
    SetPageSize();
    if (!_data) return;
    SetRangeSymbol(recordCount_);
    Scroll(0, true);
    CheckShowEmpty();
}

void ScrollRectTable::Update() {
    REPLACEABLE(Update);
    if (!moveContainer || !_data) return;
    Vector3 a = moveContainer->anchoredPosition(), b = beginPosition;
    currPosition = a;
    dtmove = direction == Direction::Down ? Vector3(b.x - a.x, b.y - a.y, b.z) : Vector3(a.x + b.x, a.y + b.y, b.z);
    bool right = direction == Direction::Right, byHeight = (columns == 0) == right;
    float size = byHeight ? itemRect.height + padding.y : itemRect.width + padding.x;
    int rows = size > 0 ? int((byHeight ? dtmove.y : dtmove.x) / size) : 0;
    if (columns == 0) {
        headIndex = rows;
        Scroll(headIndex, false);
    } else {
        headIndex = columns * rows;
        if (headIndex != lastHeadIndex && headIndex <= 0) Scroll(std::abs(headIndex), false);
    }
    lastHeadIndex = headIndex;
}
void ScrollRectTable::LateUpdate() {
    REPLACEABLE(LateUpdate);
    if (!preRenderList.empty()) RenderItem();
}

void ScrollRectTable::Clear() {
    REPLACEABLE(Clear);
    for (int i = 0; i < repositionTileList.count(); ++i) PreRender(repositionTileList[i], i);
    std::fill(repositionTileIndexList.begin(), repositionTileIndexList.end(), -1);
}
void ScrollRectTable::ClearPreRenderList() {
    REPLACEABLE(ClearPreRenderList);
    preRenderList.clear();
    preRepositionIntList.clear();
}
void ScrollRectTable::ItemDispose(Ref<ScrollRectItem> item, int index) {
    REPLACEABLE(ItemDispose, item, index);
    if (onItemDispose) LuaFunction(onItemDispose).Call({item, index + 1});
    if (!item) return;
    Dravo::Base::GameObjectPool::CheckRef(item->object);
    DestroyNow(item->object);
}
void ScrollRectTable::ItemsDispose() {
    REPLACEABLE(ItemsDispose);
    OnItemsDispose();
}
void ScrollRectTable::OnItemsDispose() {
    REPLACEABLE(OnItemsDispose);
    for (int i = 0; i < repositionTileList.count(); ++i) ItemDispose(repositionTileList[i], i);
    repositionTileList.clear();
    repositionTileIndexList.clear();
    entering_.clear();
    ClearPreRenderList();
    onItemRender.Release();
}
void ScrollRectTable::OnDestroy() {
    REPLACEABLE(OnDestroy);
    ItemsDispose();
    _data.Release();
    for (auto* f : {&onItemDispose, &onItemRenderComplete, &onPreRender}) f->Release();
    if (onDataInsert == madeInsert) onDataInsert.Release();  // the scripts' own stay for the other tables
    if (onDataRemove == madeRemove) onDataRemove.Release();
    madeInsert.Release();
    madeRemove.Release();
}

}
