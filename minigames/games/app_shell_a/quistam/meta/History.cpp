/*
 * Swiped pages for guns, costumes and levels, and the dialog that lists the levels. HistoryDlg
 * takes its pages, level tiles and page buttons from the UI pool each time it opens, then lets
 * each scroll view go to the page of the present level. The large pages and the strip of buttons
 * are two views that follow each other through ChangeSize. Closing destroys what was made, and the
 * next opening counts on finding its lists empty.
 */
#include "minigames/games/app_shell_a/quistam/meta/History.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"

DESCRIBE(QuistamEnter::ScrollHelper, shella::Pages) { METHODS(ShowNowPlayer) }
DESCRIBE(QuistamEnter::ScrollHelper1, shella::Pages) { METHODS(ShowNowPlayer) }
DESCRIBE(QuistamEnter::ScrollType) { VALUES(page, buttom) }
DESCRIBE(QuistamEnter::ScrollRectHelper, shella::Pages) {
    FIELDS(scrollType, PageList)
    METHODS(ShowNow, ShowNow2, RefreshPage)
}
DESCRIBE(QuistamEnter::HistoryItem, engine::Component) {
    FIELDS(lv)
    STATE(index)
}
DESCRIBE(QuistamEnter::ButtonItem, engine::Component) {
    FIELDS(gang, bg2, noBg)
    STATE(index)
    METHODS(Inif)
}
DESCRIBE(QuistamEnter::HistoryDlg, shella::BaseDlg) {
    FIELDS(content, buttomContentl, itemNum, scrollRectHelperList)
    STATE(pageNum, nowPageId, pageLit, buttomLit)
    STATIC_ALIAS(_instance, instance)
    METHODS(Init, ChangeSize, ClickClose)
}

namespace QuistamEnter {

// ---- pages -----------------------------------------------------------------------------------------------------------------------

Routine ScrollHelper::Begin(float after) {
    co_await Seconds(after);
    ListPageValueInit();
    LogOrdinaryError(Format("pageIndex....{}", pageIndex));
    for (int page = 0; page < listPageValue.count(); ++page) LogInfo("添加...");
    // Passes through Arrived(true) as if the player had dragged, so the dots are set at the start
    // too.
    ShowNowPlayer();
}
void ScrollHelper::OnEndDrag(PointerEvent& event) {
    LogInfo("拖拽结束...");
    Pages::OnEndDrag(event);
}
void ScrollHelper::Arrived(bool dragged) {
    const auto guns = GunPack::instance;
    if (guns && guns->gunType) guns->gunType->text(nowindex == 0 ? "手枪" : "冲锋枪");
    // The title follows each arrival, but the dots only one that counts as a drag. Guns and
    // costumes share this code, so the dots are set for the pack that is open.
    if (!dragged) return;
    if (guns && guns->object->active()) ShowOnly(guns->points, nowindex);
    if (auto skins = DressPack::instance; skins && skins->object->active()) ShowOnly(skins->points, nowindex);
}

Routine ScrollHelper1::Begin() {
    co_await Seconds(0.2);
    ListPageValueInit();
    ShowNowPlayer();
}

void ScrollRectHelper::ShowNow() {
    constexpr int OnPage = 16;
    ListPageValueInit();
    // Levels count from 1 and pages from 0: level 16 gives 15 / 16 = page 0, level 17 gives page
    // 1. A CurrentPoint of 0 is taken as level 1.
    Go((std::max(AppData::Instance().CurrentPoint, 1) - 1) / OnPage);
    RefreshPage();
    HistoryDlg::instance->ChangeSize(scrollType, nowindex);
}
void ScrollRectHelper::Arrived(bool dragged) {
    // Only a drag is passed on. ChangeSize moves the other view, and if that view answered in
    // turn, the two could go on calling each other.
    if (!dragged) return;
    HistoryDlg::instance->ChangeSize(scrollType, nowindex);
    RefreshPage();
}

// ---- levels ----------------------------------------------------------------------------------------------------------------------

void ButtonItem::Inif(int number, bool last) {
    // The last button has no next page to lead to, so its line goes and noBg takes over. gang must
    // be set, while bg2 and noBg may be missing.
    index = number;
    gang->SetActive(!last);
    if (bg2) bg2->SetActive(!last);
    if (noBg) noBg->object->SetActive(last);
}

void HistoryDlg::OnShow(Value obj) {
    // The pages and buttons must exist before ShowNow, which ends in ChangeSize and scales those
    // buttons.
    Init();
    BaseDlg::OnShow(obj);
    for (auto& view : scrollRectHelperList) view->ShowNow();
}

void HistoryDlg::Init() {
    constexpr int OnPage = 16;
    auto& pool = *UIPool::instance;
    // Rounds up: 50 levels give 65 / 16 = 4 pages, the last with levels 49 and 50.
    pageNum = (itemNum + OnPage - 1) / OnPage;
    // OnDisable destroys the items without telling the pool, which is left with empty references.
    std::erase_if(pool.uiItemList, [](auto& item) { return !item; });  // those of the last time
    // The lists are appended to and then read by page number, so both must be empty here. A second
    // Init without OnDisable between would reach the old pages.
    for (int page = 0; page < pageNum; ++page) {
        pageLit.Add(pool.CreateItem(0, content));
        buttomLit.Add(pool.CreateItem(2, buttomContentl));
        buttomLit[page]->GetComponent<ButtonItem>()->Inif(page, page == pageNum - 1);
    }
    for (int level = 1; level <= itemNum; ++level) {
        auto tile = pool.CreateItem(1, pageLit[(level - 1) / OnPage]->transform)->GetComponent<HistoryItem>();
        tile->index = level;
        tile->lv->text(level == 1 ? "教学" : std::to_string(level));
    }
}

void HistoryDlg::ChangeSize(ScrollType scrollType, int page) {
    nowPageId = page;
    // The list must hold the large pages at 0 and the strip of buttons at 1. With one view alone
    // the test below skips the missing one.
    const int other = scrollType == ScrollType::buttom ? 0 : 1;
    if (other < scrollRectHelperList.count()) scrollRectHelperList[other]->ShowNow2(page);
    for (int i = 0; i < buttomLit.count(); ++i)
        if (buttomLit[i]) Tweens::ScaleTo(buttomLit[i]->transform, i == page ? 1 : 0.75f, 0.2f);
}

void HistoryDlg::ClickClose() {
    PlaySound(SoundId::UIBtn);
    UIManager::instance->HideDlg<HistoryDlg>();
}
void HistoryDlg::OnDisable() {
    // The exchange empties each list as it is walked, which leaves them ready for the next Init.
    for (auto* made : {&pageLit, &buttomLit})
        for (auto& one : std::exchange(*made, {}))
            if (one) Destroy(one);
}

}
