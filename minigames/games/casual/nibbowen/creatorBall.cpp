#include "minigames/games/casual/nibbowen/creatorBall.h"
#include "minigames/games/casual/nibbowen/Ball.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::Square, engine::Component) {
    STATE(busy, offset, row, col, boxCollider)
    STATICS(waitForAnim)
    VIEWS(Busy)
}
DESCRIBE(NibbowenEnter::creatorBall, engine::Component) {
    FIELDS(ball, theTemplate, Meshes, field, TopBorder)
    STATE(squares, lastRow, levelMoving)
    STATICS(Instance)
    CONSTANTS(columns, rows, offsetStep)
    METHODS(createBall, GetSquare, GetSquaresAround, GetSquares, EnableGridCollidersAroundSquare, OffGridColliders, AddMesh, MoveLevelDown,
            GetRandomColor, GetItemKindByColor)
}

namespace NibbowenEnter {

constexpr Vector2 CellSize(0.67f, 0.58f);
constexpr float RestsAtStart = 1.2f, RestsInGame = 0.2f;  // the heights of the lowest bubble

// ---- cells and boxes ---------------------------------------------------------------------------------------------------------------

void Square::Busy(Ref<Ball> b) {
    busy = b;
    if (!b) return;
    if (Ref(this) == mainscript::Instance->boxCatapult) mainscript::Instance->lauchingBall = b;
    else if (boxCollider) b->square = Ref(this);  // boxes have none
}

void Square::Update() {
    auto main = mainscript::Instance;
    if (waitForAnim || busy) return;
    const Ref<Square> self(this), second = main->boxSecond, first = main->boxFirst;
    if (self == main->boxCatapult) {
        if (!second->busy || GameEvent::GameStatus() != GameState::Playing) return;
        TakeFrom(second);
        return main->SetColorsForNewBall();
    }
    if (self == first) {
        if (!BoostVariables::ExtraSwitchBallsBoost) return;
        transform->child(0)->object->SetActive(true);
    } else if (first->busy) return TakeFrom(first);

    using enum GameState;
    const auto status = GameEvent::GameStatus();
    const int ahead = bool(main->boxCatapult->busy) + (self == first && second->busy);
    if ((status == Playing || status == WaitForTarget2 || status == WinProccess || status == PrePlayBanner) &&
        LevelData::LimitAmount() > float(ahead))
        Busy(main->createFirstBall(transform->position()));
}

void Square::TakeFrom(Ref<Square> box) {
    Busy(box->busy);
    box->busy = nullptr;
    busy->bounceToCatapult(transform->position(), Ref(this) == mainscript::Instance->boxCatapult);
}

// ---- building the field --------------------------------------------------------------------------------------------------------------

void creatorBall::Start() {
    LogInfo("creatorBall  Start ");
    while (lastRow < rows) AddMesh();
    OffGridColliders();
    LoadMap();
    levelMoving = true;
    StartRoutine(MoveUpDownCor(false));
}

void creatorBall::AddMesh() {
    ++lastRow;
    for (int col = 0; col < columns; ++col) {
        const float shift = lastRow % 2 ? offsetStep : 0;
        auto cell = Instantiate(theTemplate, field)->GetComponent<Square>();
        cell->transform->position(transform->position() + Vector3(CellSize.x * float(col) + shift, -CellSize.y * float(lastRow), 0));
        cell->transform->localScale({CellSize.x, CellSize.y, 1});
        cell->offset = shift;
        cell->row = lastRow;
        cell->col = col;
        squares.Add(cell);
    }
}

void creatorBall::LoadMap() {
    for (int i = 0; i < LevelData::map.count(); ++i) {
        if (LevelData::map[i] == 0) continue;
        const ItemKind& kind = LevelEditorBase::THIS->items[LevelData::map[i]];
        squares[i]->Busy(createBall(squares[i]->transform->position(), kind.color, false, i / columns, kind));
    }
}

Ref<Ball> creatorBall::createBall(Vector3 vec, ItemColor color, bool newball, int, ItemKind itemKind) {
    auto main = mainscript::Instance;
    auto made = Instantiate(ball, vec, Quaternion::identity, newball ? main->transform : Meshes)->GetComponent<Ball>();
    if (newball) itemKind = GetItemKindByColor(main->RandomColorInGame());
    else if (!itemKind.sprite) itemKind = GetItemKindByColor(color == ItemColor::random ? GetRandomColor() : color);
    made->SetKind(itemKind);
    if (newball) {
        made->object->layer = 0;
        made->GetComponent<BoxCollider2D>()->enabled(false);  // it meets nothing until it hangs
    } else made->enabled(false);
    return made;
}

ItemColor creatorBall::GetRandomColor() const { return LevelData::colorsDict[Random::Range(0, LevelData::colorsDict.count())]; }

// ---- who lies beside whom --------------------------------------------------------------------------------------------------------------

Ref<Square> creatorBall::GetSquare(int row, int col) const {
    return squares[std::clamp(col, 0, LevelData::maxCols - 1) + columns * std::clamp(row, 0, LevelData::maxRows - 1)];
}

void creatorBall::AddNeighbours(Ref<Square> sq, List<Ref<Square>>& to) const {
    for (int row = std::max(sq->row - 1, 0); row <= std::min(sq->row + 1, LevelData::maxRows - 1); ++row) {
        int from = sq->col - 1, last = sq->col + 1;
        if (row != sq->row) (sq->row % 2 ? from : last) = sq->col;
        for (int col = std::max(from, 0); col <= std::min(last, LevelData::maxCols - 1); ++col)
            if (auto cell = GetSquare(row, col); !to.Contains(cell)) to.Add(cell);
    }
}

List<Ref<Square>> creatorBall::GetSquaresAround(Ref<Square> sq, int radius) const {
    List<Ref<Square>> found;
    AddNeighbours(sq, found);
    for (int next = 0; radius > 1 && next < found.count(); --radius)
        for (const int end = found.count(); next < end; ++next) AddNeighbours(Ref(found[next]), found);
    return found;
}

// An empty cell gives way to its left neighbour, if that holds a bubble.
List<Ref<Square>> creatorBall::GetSquares(Vector2 section, Vector2 origin, bool withEmpty) const {
    const auto whole = [](float v, int most) { return v > 0 ? int(std::min(v, float(most))) : 0; };  // 0 for what is no number
    const int high = std::min(LevelData::maxRows, rows), wide = std::min(LevelData::maxCols, columns);
    const int firstRow = whole(origin.y, high), firstCol = whole(origin.x, wide);
    const int lastRow = whole(section.y, high), lastCol = whole(section.x, wide);
    const int down = lastRow < firstRow ? -1 : 1, right = lastCol < firstCol ? -1 : 1;
    List<Ref<Square>> found;
    for (int row = firstRow; row != lastRow + down; row += down)
        for (int col = firstCol; col != lastCol + right; col += right) {
            const auto here = GetSquare(row, col), left = GetSquare(row, col - 1);
            found.Add(!withEmpty && !here->busy && left->busy ? left : here);
        }
    return found;
}

List<Ref<Ball>> creatorBall::Balls() const {
    List<Ref<Ball>> all;
    for (auto& cell : squares)
        if (cell->busy) all.Add(cell->busy);
    return all;
}

void creatorBall::EnableGridCollidersAroundSquare(Ref<Square> sq) {
    for (auto& cell : GetSquaresAround(sq, 1)) cell->boxCollider->enabled(true);
}
void creatorBall::OffGridColliders() {
    for (auto& cell : squares)
        if (cell->row > 0) cell->boxCollider->enabled(false);
}

// ---- its height ------------------------------------------------------------------------------------------------------------------------

void creatorBall::MoveLevelDown() {
    if (!std::exchange(levelMoving, true)) StartRoutine(MoveUpDownCor(true));
}

Routine creatorBall::MoveUpDownCor(bool inGame) {
    if (!inGame) GameEvent::GameStatus(GameState::WaitForPopup);
    co_await Seconds(0.1f);
    float lowest = Infinity;
    bool rowWanted = false;
    for (auto& ball : Balls()) {
        const float y = ball->transform->position().y;
        const bool scrolled = inGame && y > -1.3f && TopBorder->position().y > 5, low = y < (inGame ? -0.3f : -1.3f);
        if (scrolled || low) lowest = std::min(lowest, y);
        rowWanted |= inGame && low && !scrolled;
    }
    if (rowWanted) AddMesh();
    const float rise = (inGame ? RestsInGame : RestsAtStart) - lowest;
    if (lowest < Infinity && std::abs(rise) > 0.05f) {  // else the next shot would wait for nothing that is seen
        const Vector3 from = field->position(), to = from + Vector3(0, rise, 0);
        for (float passed = 0, duration = 0.5f; passed < duration; co_await NextFrame()) {
            if (inGame && to.y < from.y && TopBorder->position().y <= 6) break;  // all of it is in view
            passed += Time::frameTime();
            duration += Time::frameTime() / 1.5f;
            field->position(Vector3::Lerp(from, to, passed / duration));
        }
    }
    levelMoving = false;
    if (inGame) co_return;
    co_await While([] { return GameEvent::GameStatus() == GameState::Pause || GameEvent::GameStatus() == GameState::WaitAfterClose; });
    if (GameEvent::GameStatus() != GameState::GameOver) GameEvent::GameStatus(GameState::PrePlayBanner);
}

}
