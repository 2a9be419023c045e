/*
 * Runs a board of 8 by 8 cells on which swipes slide a brush until nothing is left unpainted. Init
 * parses the cells into maps and builds the images; a drag becomes one Move, which either slides
 * on or takes the last slide back. The cells and the brush's position change at once, while tweens
 * bring the picture after them, and the end of a slide's tween asks whether the board is won.
 * mStackNode holds the slides in order, each with its trail and the blocks it has to give back.
 */
#include "minigames/games/casual/pindleso/LevelEnter.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "minigames/games/casual/pindleso/EventTriggerListener.h"
#include "minigames/games/casual/pindleso/PindlesoEnter.h"

DESCRIBE(PindlesoEnter::LevelEnter, engine::Component) {
    STATE(iPlayerX, iPlayerY, IsWin)
    METHODS(Init, OnClickResetLevel)
}

namespace PindlesoEnter {

// Distances on the panel: column 0 lies at -315 and column 7 at -315 + 7 * 90 = 315, so the board
// is centred. Rows run from 315 down to -315.
constexpr float UI_Cell = 90, uiPosStart = -315, uiPosStartY = 315;
constexpr float MIN_MOVE = 5;                              // pixels of a swipe
constexpr float Ani_Speed = 0.08f, Ani_NodeSpeed = 0.08f;  // seconds for a cell: of the brush, of its trail
constexpr float Max_Move_Speed = 0.2f;                     // seconds of the longest slide
constexpr float pix = 1.42f, playerPix = 1;                // pixels-per-unit multipliers of cells and trails
constexpr float BurstSeconds = 0.5f, WinDelay = 0.5f, PulseScale = 1.8f, PulseSeconds = 0.3f;
constexpr int ShiftedLevels[] = {19, 31, 32, 46, 47, 50};
constexpr float PanelShift = -70;

// What belongs to each direction. Rows count downwards.
struct Way {
    Vector2Int step;
    // One bit for each side, so that sides add up to a mask: 2 | 16 = 18 is iLeftRight.
    int bit;
    const char* clip;
};
constexpr int iLeft = 2, iUp = 4, iDown = 8, iRight = 16;
constexpr int iLeftRight = iLeft | iRight, iUpDown = iUp | iDown;
constexpr int iLeftDown = iLeft | iDown, iRightDown = iRight | iDown, iRigntUp = iRight | iUp, iLeftUp = iLeft | iUp;
constexpr int iLeftDownUp = iLeft | iUpDown, iRightDownUp = iRight | iUpDown;
constexpr int iLeftRightDown = iLeftRight | iDown, iLeftRightUp = iLeftRight | iUp;
// Indexed by the value of Dir, so the order must stay None, Left, Up, Down, Right. The entry for
// None has no step and no bit, which lets loops and masks include it without effect.
static const Way Ways[] = {
    {{0, 0}, 0, ""}, {{-1, 0}, iLeft, "left"}, {{0, -1}, iUp, "up"}, {{0, 1}, iDown, "down"}, {{1, 0}, iRight, "right"}};

static const Way& WayOf(LevelEnter::Dir dir) { return Ways[int(dir)]; }
static int GetDirToInt(LevelEnter::Dir dir) { return WayOf(dir).bit; }
static Vector2 PlaceOf(Vector2Int cell) { return {uiPosStart + UI_Cell * cell.x, uiPosStartY - UI_Cell * cell.y}; }

// Time grows with the cells crossed up to a cap: at 0.08 a cell, two take 0.16 s, but three take
// 0.2 s instead of 0.24.
static float SlideSeconds(Vector2Int from, Vector2Int to, float perCell) {
    return std::min((std::abs(to.x - from.x) + std::abs(to.y - from.y)) * perCell, Max_Move_Speed);
}

static Tween Resize(Ref<RectTransform> rect, Vector2 size, float seconds) {
    // A trail may be taken back while it still grows; without this, two tweens would pull at one
    // size.
    Tweens::KillTarget(rect);
    return Tweens::Value([rect] { return rect->sizeDelta(); }, [rect](Vector2 v) { rect->sizeDelta(v); }, size, seconds, rect);
}

// ---- blocks ----------------------------------------------------------------------------------------------------------------------

ZuDang::ZuDang(Ref<Image> block) : img(block) {
    // Both lists are filled in step, so index i means the same fragment in each. The places are
    // kept because a burst moves the fragments away.
    for (auto& child : block->transform->children()) {
        imgImages.Add(child->GetComponent<Image>());
        srcPos.Add(As<RectTransform>(child)->anchoredPosition());
    }
    Show();
}

// Does not put the fragments back in place: they are hidden here, and the next burst resets them
// itself.
void ZuDang::Show() {
    img->enabled(true);
    for (auto& fragment : imgImages) fragment->enabled(false);
}

void ZuDang::PlayBaoZha() {
    img->enabled(false);
    img->transform->SetLast();
    for (int i = 0; i < imgImages.count(); ++i) {
        Ref<RectTransform> rect = imgImages[i]->rectTransform();
        float e = Random::Range(0, 30), f = Random::Range(0, 30), g = Random::Range(-20, 20), h = Random::Range(-20, 20);
        // The block can return and burst again within BurstSeconds, so tweens of the earlier burst
        // may still run. Scale, rotation and place are then set afresh, since that burst left them
        // changed.
        Tweens::KillTarget(rect);
        imgImages[i]->enabled(true);
        rect->localScale({1.3f, 1.3f, 1});
        rect->localRotation(Quaternion::identity);
        rect->anchoredPosition(srcPos[i] + Vector2(e, f));
        Tweens::LocalMoveTo(rect, {srcPos[i].x + g, srcPos[i].y + f + h, 0}, BurstSeconds);
        Tweens::ScaleTo(rect, 0.f, BurstSeconds);
        Tweens::RotateTo(rect, {0, 0, 360}, BurstSeconds, TurnMode::FullTurns);
    }
}

// ---- building the board ----------------------------------------------------------------------------------------------------------

void LevelEnter::Awake() {
    panel = As<RectTransform>(transform->Find("Canvas/panel"));
    uiCellImage = panel->Find("cell")->GetComponent<Image>();
    uiZuDangCellImage = panel->Find("zudang")->GetComponent<Image>();
    // The two models serve only to be copied. CreateCellImage switches each copy on.
    uiCellImage->object->SetActive(false);
    uiZuDangCellImage->object->SetActive(false);
    mPlayer = As<RectTransform>(panel->Find("playercell"));
    playerAnimation = mPlayer->GetComponent<Animation>();

    auto listener = EventTriggerListener::Get(transform->Find("Canvas/bg")->object);
    listener->onBeginDrag = {this, &LevelEnter::OnScreenDragBegin};
    listener->onDrag = {this, &LevelEnter::OnDragScreen};
    for (auto& child : transform->Find("Canvas/Sound")->children()) sources[child->name()] = child->GetComponent<AudioSource>();
    // The level's number is known by now, as Open stores it before the board is loaded.
    if (std::ranges::count(ShiftedLevels, PindlesoEnter::Instance()->iCurLevelID)) panel->anchoredPosition({PanelShift, 0});
}

// Reads the first 64 values into a local array and copies it to maps when all are integers. A bad
// text thus returns false with the old board untouched; values after the 64th are ignored.
bool LevelEnter::Init(int levelId, const std::string& mapStr) {
    auto parts = Split(mapStr, ",");
    decltype(maps) cells;
    for (int i = 0; i < std::ssize(cells); ++i) {
        auto value = i < parts.count() ? ToInteger(parts[i]) : std::nullopt;
        if (!value || !std::in_range<int>(*value)) {
            LogError(Format("level {}: value {} of the board is missing or no integer", levelId, i));
            return false;
        }
        cells[i] = int(*value);
    }
    // The whole array must be in place before a cell is created, because the sprite of a cell
    // depends on its neighbours.
    maps = cells;
    ClearMap();
    for (int x = 0; x < MAX_CELL; ++x)
        for (int y = 0; y < MAX_CELL_HEIGHT; ++y)
            if (GetNum({x, y}) != Hole) CreateCell({x, y});
    PlaySound("stagestart");
    // The new cells were added after the brush and would otherwise cover it.
    mPlayer->SetLast();
    return true;
}

void LevelEnter::ClearMap() {
    // A slide still under way would go on moving the brush on the new board.
    Tweens::KillTarget(mPlayer);
    for (auto& image : mImages) Destroy(image->object);
    for (auto& [index, block] : mZuDang) Destroy(block.img->object);
    for (auto& slide : mStackNode) Destroy(slide.imgNode->object);
    mImages.clear();
    mZuDang.clear();
    mStackNode.clear();
    mNodeZuDang.clear();
    IsWin = false;
}

// Treating everything outside as a hole lets slides stop and edges be found without a bounds
// check. SetNum has none, so its callers pass cells that were found on the board.
int LevelEnter::GetNum(Vector2Int cell) const {
    return cell.x >= 0 && cell.x < MAX_CELL && cell.y >= 0 && cell.y < MAX_CELL_HEIGHT ? maps[GetIndexToMap(cell)] : Hole;
}

void LevelEnter::CreateCell(Vector2Int cell) {
    // Every cell gets its ground, also under a block, so that something is there once the block
    // has burst.
    mImages.Add(CreateCellImage(uiCellImage, cell, GetSprite(cell), pix));
    if (GetNum(cell) == iZuDangCell) mZuDang.emplace(GetIndexToMap(cell), CreateCellImage(uiZuDangCellImage, cell, "zudang", pix));
    if (GetNum(cell) == iPlayerCell) {
        mPlayer->anchoredPosition(PlaceOf(cell));
        iPlayerX = cell.x;
        iPlayerY = cell.y;
    }
}

Ref<Image> LevelEnter::CreateCellImage(Ref<Image> model, Vector2Int cell, const std::string& sprite, float multiplier) {
    auto image = Instantiate(model, panel);
    image->object->SetActive(true);
    image->rectTransform()->anchoredPosition(PlaceOf(cell));
    image->pixelsPerUnitMultiplier(multiplier);
    image->sprite(PindlesoEnter::Instance()->GetSprite(sprite));
    return image;
}

// Collects the sides that border on a hole. The cell (0, 0) with neighbours to the right and below
// gives iLeft | iUp = 6, hence "cell_2_lu".
int LevelEnter::GetSpriteNum(Vector2Int cell) const {
    int open = 0;
    for (auto& way : Ways)
        if (GetNum(cell + way.step) == Hole) open |= way.bit;
    return open;
}

// Corners are round where both of their sides are open.
const char* LevelEnter::GetSprite(Vector2Int cell) const {
    // Only two adjacent open sides, or three, have a sprite of their own. None, one, two opposite
    // ones or all four fall to the default.
    switch (GetSpriteNum(cell)) {
    case iLeftDown: return "cell_2_ld";
    case iRightDown: return "cell_2_rd";
    case iRigntUp: return "cell_2_ru";
    case iLeftUp: return "cell_2_lu";
    case iLeftDownUp: return "cell_2_ldu";
    case iRightDownUp: return "cell_2_rdu";
    case iLeftRightDown: return "cell_2_lrd";
    case iLeftRightUp: return "cell_2_lru";
    default: return "cell_2_w";
    }
}

// ---- play ------------------------------------------------------------------------------------------------------------------------

void LevelEnter::OnClickResetLevel() { PindlesoEnter::Instance()->Again(); }

void LevelEnter::OnScreenDragBegin(std::shared_ptr<PointerEvent> event) {
    if (IsWin) return;
    bMove = true;
    // A second finger takes the swipe over; drags of the first are ignored from then on.
    finger_ = event->pointerId;
    fStartX = event->position.x;
    fStartY = event->position.y;
}

void LevelEnter::OnDragScreen(std::shared_ptr<PointerEvent> event) {
    Vector2 way = event->position - Vector2(fStartX, fStartY);
    // The larger axis must reach 5 pixels: (3, 4) is still ignored, and a later event of the same
    // drag may pass.
    if (IsWin || !bMove || event->pointerId != finger_ || std::max(std::abs(way.x), std::abs(way.y)) < MIN_MOVE) return;
    // One drag gives one move, however far it goes on.
    bMove = false;
    // A tie counts as vertical. Upwards is positive here, whereas Dir::Up steps to a smaller row.
    if (std::abs(way.x) > std::abs(way.y)) Move(way.x > 0 ? Dir::Right : Dir::Left);
    else Move(way.y > 0 ? Dir::Up : Dir::Down);
}

void LevelEnter::Move(Dir dir) {
    selectDir = dir;
    // Opposite directions fill a whole axis: after a slide to the right (16), a swipe left (2)
    // gives 18 and takes it back. With no slide on the stack the second bit is 0, so neither mask
    // can match.
    int both = GetDirToInt(dir) | GetDirToInt(mStackNode.empty() ? Dir::None : mStackNode.Last().curDir);
    if (both == iLeftRight || both == iUpDown) return TakeBack();

    Vector2Int step = WayOf(dir).step, end = BrushCell();
    while (GetNum(end + step) == iMoveCell) SetNum(end = end + step, iPlayerCell);
    bool moves = end != BrushCell(), breaks = GetNum(end + step) == iZuDangCell;
    // Must come before the block is noted below, which goes to the last slide on the stack, and
    // before MoveTo, which changes BrushCell.
    if (moves) NodeMoveTo(end);
    if (breaks) {
        int index = GetIndexToMap(end + step);
        mZuDang.at(index).PlayBaoZha();
        PlaySound("breakwall");
        // The broken block's cell becomes unpainted and is not entered yet. With cells 2, 1, 1, 3
        // in a row, the first swipe right stops on the third cell and breaks the block; the second
        // enters the fourth.
        maps[index] = iMoveCell;
        (mStackNode.empty() ? mNodeZuDang : mStackNode.Last().zuDangList).Add(index);
    }
    if (moves) {
        if (!breaks) PlaySound("move0");
        return MoveTo(end);
    }
    // Reached when the brush stays where it is, even if it broke the block beside it. No check for
    // a win is needed: nothing was painted.
    PlayClip();
    PlaySound("cannotmove");
    LogInfo("没有位移");
}

void LevelEnter::TakeBack() {
    BrushNode slide = mStackNode.Take(mStackNode.count() - 1);
    Ref<SceneObject> trail = slide.imgNode->object;
    float seconds = SlideSeconds(slide.start, BrushCell(), Ani_NodeSpeed);
    Resize(slide.imgNode->rectTransform(), {UI_Cell, UI_Cell}, seconds).OnComplete([trail] { Destroy(trail); });
    // Walks from the brush back to the start, which stays painted. A slide from column 1 to 4
    // clears 4, 3 and 2. It has to precede MoveTo, which changes BrushCell, and the loop over the
    // blocks: the first slide may have crossed a block broken before it, and that cell must end as
    // a block.
    for (auto cell = BrushCell(); cell != slide.start; cell = cell + WayOf(selectDir).step) SetNum(cell, iMoveCell);
    MoveTo(slide.start);
    for (int index : slide.zuDangList) {
        mZuDang.at(index).Show();
        maps[index] = iZuDangCell;
    }
    PlaySound("turnback");
}

// Records a slide, whose trail grows from its rear edge.
void LevelEnter::NodeMoveTo(Vector2Int end) {
    Vector2Int start = BrushCell(), step = WayOf(selectDir).step;
    // The row axis is turned over, as rows count downwards and the panel upwards. For a slide
    // right, back is (-0.5, 0): the pivot sits on the left edge, 45 to the left of the cell's
    // centre, and three cells crossed widen the trail by 270.
    Vector2 back(-step.x / 2.f, step.y / 2.f), crossed(std::abs(end.x - start.x), std::abs(end.y - start.y));
    auto trail = CreateCellImage(uiCellImage, start, "player_11_cell", playerPix);
    Ref<RectTransform> rect = trail->rectTransform();
    rect->pivot(Vector2(0.5f, 0.5f) + back);
    rect->anchoredPosition(PlaceOf(start) + back * UI_Cell);
    Resize(rect, rect->sizeDelta() + crossed * UI_Cell, SlideSeconds(start, end, Ani_NodeSpeed));
    // Blocks broken before the first slide pass to it here, and the waiting list is left empty.
    mStackNode.Add({trail, start, selectDir, std::exchange(mNodeZuDang, {})});
}

void LevelEnter::MoveTo(Vector2Int end) {
    Tweens::KillTarget(mPlayer);  // a longer slide before would end last, and on its own cell
    Tweens::AnchoredMoveTo(mPlayer, PlaceOf(end), SlideSeconds(BrushCell(), end, Ani_Speed)).OnComplete([self = Ref(this)] {
        self->PlayClip();
        self->WinGame();
    });
    // Set after the tween, whose length is measured from the old cell, but without waiting for its
    // end: a swipe made meanwhile starts from the new cell.
    iPlayerX = end.x;
    iPlayerY = end.y;
    // The trail just created, or a burst block, would otherwise lie over the brush.
    mPlayer->SetLast();
}

void LevelEnter::PlayClip() { playerAnimation->Play(WayOf(selectDir).clip); }

void LevelEnter::PlaySound(const std::string& name) {
    // A name without a source stays silent.
    if (auto source = sources[name]) source->Play();
}

void LevelEnter::WinGame() {
    // A block counts as unfinished too, since its cell has yet to be painted.
    if (std::ranges::any_of(maps, [](int cell) { return cell == iMoveCell || cell == iZuDangCell; })) return;
    // From here on drags are ignored, so the board stays as it is during the delay.
    IsWin = true;
    PindlesoEnter::Instance()->WinIsSure();
    Tweens::DelayedCall(WinDelay, {this, &LevelEnter::OnWin}).SetTarget(Ref(this));
}

void LevelEnter::OnWin() {
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(panel, PulseScale, PulseSeconds))
        .Append(Tweens::ScaleTo(panel, 1.f, PulseSeconds))
        .SetTarget(panel);
    PlaySound("stageclear");
    // Reported at once, without waiting for the 0.6 seconds of the pulse.
    PindlesoEnter::Instance()->Win();
}

}
