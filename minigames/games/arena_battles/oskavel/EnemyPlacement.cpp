// Where the enemies start: each raft cuts the free rectangle that it is put in, and the next one goes into the largest that is left.
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

namespace Oskavel {

constexpr float LeastStrip = 6;  // a smaller one is given to a corner

// Cuts what is left of parentRect round curRect into four strips beside it and four corners, all
// at least padding away from it. With a parent of 40 by 40, a raft of 10 by 10 at (10, 10) and a
// padding of 2, the top strip is 10 by 18 at (10, 22) and the top left corner 8 by 18 at (0, 22).
void WorldManager::ToPutNext(int enemyIndex, List<Rect>& cacheList, Rect parentRect, Rect curRect, float padding) {
    const Rect &p = parentRect, &c = curRect;
    // The limits matter for a raft near the border: the strip shrinks to 0 there instead of
    // getting a negative size.
    const Rect top{c.x, std::min(c.yMax() + padding, p.yMax()), c.width, std::max(p.yMax() - c.yMax() - padding, 0.f)};
    const Rect bottom{c.x, p.y, c.width, std::max(c.y - p.y - padding, 0.f)};
    const Rect left{p.x, c.y, std::max(c.x - p.x - padding, 0.f), c.height};
    const Rect right{std::min(c.xMax() + padding, p.xMax()), c.y, std::max(p.xMax() - c.xMax() - padding, 0.f), c.height};
    Rect topLeft{left.x, top.y, left.width, top.height}, topRight{right.x, top.y, right.width, top.height};
    Rect bottomLeft{left.x, bottom.y, left.width, bottom.height}, bottomRight{right.x, bottom.y, right.width, bottom.height};

    auto isKept = [&](const Rect& strip) {
        const bool large = strip.width >= LeastStrip && strip.height >= LeastStrip;
        if (large) cacheList.Add(strip);
        return large;
    };
    auto byChance = [] { return Random::Value() > 0.5f; };
    auto toRight = [](Rect& corner, const Rect& strip) { corner.width = strip.xMax() - corner.x; };
    // The far edge stays where it is, so the size has to be worked out from the old corner before
    // x changes.
    auto toLeft = [](Rect& corner, const Rect& strip) { corner = {strip.x, corner.y, corner.xMax() - strip.x, corner.height}; };
    auto down = [](Rect& corner, const Rect& strip) { corner = {corner.x, strip.y, corner.width, corner.yMax() - strip.y}; };
    auto up = [](Rect& corner, const Rect& strip) { corner.height = strip.yMax() - corner.y; };
    bool wideTopLeft = false, wideTopRight = false, wideBottomLeft = false, wideBottomRight = false;
    if (!isKept(top)) {
        if (byChance()) {
            toRight(topLeft, top);
            wideTopLeft = true;
        } else {
            toLeft(topRight, top);
            wideTopRight = true;
        }
    }
    if (!isKept(bottom)) {
        if (byChance()) {
            toRight(bottomLeft, bottom);
            wideBottomLeft = true;
        } else {
            toLeft(bottomRight, bottom);
            wideBottomRight = true;
        }
    }
    if (!isKept(left)) {
        const bool above = byChance();
        // A corner already widened along the raft can't take the side strip as well, since the
        // grown rectangle would cover the raft. The strip is then left unused.
        if (above && !wideTopLeft) down(topLeft, left);
        if (!above && !wideBottomLeft) up(bottomLeft, left);
    }
    if (!isKept(right)) {
        const bool above = byChance();
        if (above && !wideTopRight) down(topRight, right);
        if (!above && !wideBottomRight) up(bottomRight, right);
    }
    // Corners go in whatever their size; RandomPutEnemy passes over those too small for a raft.
    cacheList.AddRange({topLeft, topRight, bottomLeft, bottomRight});
    RandomPutEnemy(enemyIndex, cacheList);
}

void WorldManager::RandomPutEnemy(int enemyIndex, List<Rect>& cacheList) {
    // Ends the mutual calls with ToPutNext once the last enemy has its place.
    if (enemyIndex < 0 || enemyIndex >= mEnemyList.count()) return;
    std::ranges::stable_sort(cacheList, std::greater(), [](const Rect& r) { return r.width * r.height; });
    auto raft = mEnemyList[enemyIndex]->PlayerMgr();
    const Rect outline = raft->TileMgr()->CalcuTakeupRect();
    for (int i = 0; i < cacheList.count(); ++i) {
        // The list is sorted by area, so the first that fits is the largest that does. If none
        // fits, this raft and those after it aren't moved.
        if (cacheList[i].width < outline.width || cacheList[i].height < outline.height) continue;
        const Rect parent = cacheList.Take(i);
        const Rect place{parent.x + Random::Range(0.f, parent.width - outline.width),
                         parent.y + Random::Range(0.f, parent.height - outline.height), outline.width, outline.height};
        const Vector3 here = raft->transform->localPosition();
        // Moves the raft by the way from its outline to the place, as its origin needn't be the
        // outline's corner: an origin at 5 with the outline from 3 and a place at 20 goes to 22.
        // The rectangle's y is the world's z.
        raft->transform->localPosition({here.x + place.x - outline.x, GameDefine::WORLD_POS_Y, here.z + place.y - outline.y});
        return ToPutNext(enemyIndex + 1, cacheList, parent, place, float(StaticDataUtils::GetEnemyWithEnemyMinDisForBorn()));
    }
}

}
