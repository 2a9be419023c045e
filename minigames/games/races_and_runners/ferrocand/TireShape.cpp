// How the player's stroke becomes a wheel: its middle, its rim, its speed class and its picture.
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/ferrocand/Drawline.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

namespace Ferrocand {

static Vector2 Flat(Vector3 v) { return {v.x, v.y}; }
static const List<Ref<Transform>>& PiecesOf(Ref<Transform> holder) { return holder->child(0)->children(); }

void TireCreate::ClearTires() {
    if (HasWheels()) DropWheels();
    colliders.clear();
    Drawline::clearline = false;
    Drawline::touchout = true;
}

void TireCreate::CreateTire() {
    transPos = Drawline::linesPoint;
    auto wheel = Scribble(transPos.count(), 0.4f);
    wheel->object->tag = "tag3";
    if (wheel->childCount() > 0) {
        SetCenter(FR);
        SetTiresCollider();
        Setspeed(FR);
        Combine(FR);
    }
    MountWheels(wheel, fspeed);
    startmove = resetlines = true;
    Drawline::touchout = false;
}

// ---- the middle ----------------------------------------------------------------------------------------------------------------

Vector2 TireCreate::GetXY(Ref<Transform> tires) const {
    Vector2 sum;
    for (auto& piece : PiecesOf(tires)) sum += Flat(piece->localPosition());
    return sum;
}

// Where most pieces are; of a few pieces, the middle between the outermost.
void TireCreate::SetCenter(Ref<Transform> temp) {
    auto& pieces = PiecesOf(temp);
    Vector2 middle;
    if (pieces.count() >= 16) {
        middle = TireMax = GetXY(temp) / float(pieces.count());
    } else {
        Vector3 low = pieces[0]->localPosition(), high = low;
        for (auto& piece : pieces) {
            low = Vector3::Min(low, piece->localPosition());
            high = Vector3::Max(high, piece->localPosition());
        }
        middle = Flat(low + high) / 2;
    }
    for (auto& piece : pieces) piece->localPosition(piece->localPosition() - Vector3(middle.x, middle.y, 0));
}

// ---- the rim -------------------------------------------------------------------------------------------------------------------

// Only pieces that rays from the hub or from around the wheel find stay solid.
void TireCreate::SetTiresCollider() {
    const Vector2 area = DrawArea;
    if (area.x == 0 || area.y == 0) LogError("轮胎检测范围未设置，xy不得为0");
    const float across = 2 * area.x / TiresRayDuration, up = 2 * area.y / TiresRayDuration;
    for (bool isInside : {true, false}) {
        RaytoCenter({-area.x, -area.y}, {0, up}, isInside);
        RaytoCenter({-area.x, area.y}, {across, 0}, isInside);
        RaytoCenter({area.x, area.y}, {0, -up}, isInside);
        RaytoCenter({area.x, -area.y}, {-across, 0}, isInside);
    }
    for (auto& c : std::exchange(colliders, {})) {
        auto covers = [&](auto& kept) { return Vector3::Distance(kept->transform->position(), c->transform->position()) <= 0.01f; };
        if (std::ranges::none_of(colliders, covers)) colliders.Add(c);
    }
    for (auto& piece : PiecesOf(FR)) {
        auto collider = piece->child(0)->GetComponent<Collider>();
        if (collider && !colliders.Contains(collider)) DestroyNow(collider);
    }
}

void TireCreate::RaytoCenter(Vector2 start, Vector2 dir, bool isInside) {
    const float side = dir.x == 0 ? DrawArea.y : DrawArea.x, rays = TiresRayDuration / (2 * side);
    if (!(rays > 0) || rays > 1000) return;  // a side without length has no end
    static const int wheels = LayerMask({"L15"});
    auto first = PiecesOf(FR)[0];
    const Vector3 hub = FR->position();
    for (int k = 0; k < rays; ++k) {
        Vector2 at = (start + dir * float(k)) * 0.5f;
        Vector3 from = first->TransformPoint({at.x, at.y, 0});
        auto hits = Physics::RaycastAll(isInside ? hub : from, hub - from, maxRange, wheels);
        if (hits.empty()) continue;
        auto reach = [](const RaycastHit& hit) { return hit.collider->transform->parent()->localPosition().length(); };
        auto closer = [&](auto& a, auto& b) { return reach(a) < reach(b); };
        CollidersAdd(std::max_element(hits.rbegin(), hits.rend(), closer)->collider);
        if (hits.count() > 1) CollidersAdd(std::min_element(hits.begin(), hits.end(), closer)->collider);
        if (!isInside) CollidersAdd(std::ranges::min_element(hits, {}, &RaycastHit::distance)->collider);  // a small wheel is crossed whole
    }
}
void TireCreate::CollidersAdd(Ref<Collider> collider) {
    if (!colliders.Contains(collider)) colliders.Add(collider);
}

// ---- the speed class -----------------------------------------------------------------------------------------------------------

constexpr float Fine = 10000;  // the measures below are in this part of a wheel's unit

void TireCreate::Setspeed(Ref<Transform> temp) {
    Getedge(temp);
    CheckShape();
}

void TireCreate::Getedge(Ref<Transform> temp) {
    auto& pieces = PiecesOf(temp);
    const Vector3 first = pieces[0]->localPosition();
    maxx = maxy = minx = miny = first;
    absminx = absminy = {100, 100, 100};
    vecmagnitude = first * Fine;
    for (int i = 0; i < pieces.count(); ++i) {
        const Vector3 p = pieces[i]->localPosition(), here{p.x, p.y, float(i)};
        if (p.x > maxx.x) maxx = here;
        else if (p.x < minx.x) minx = here;
        if (p.y > maxy.y) maxy = here;
        else if (p.y < miny.y) miny = here;
        if (std::fabs(p.x) < std::fabs(absminx.x)) absminx = here;
        if (std::fabs(p.y) < std::fabs(absminy.y)) absminy = here;
        if ((p * Fine).length() < vecmagnitude.length()) vecmagnitude = p * Fine;
    }
    absmaxx = maxx.x + minx.x >= 0 ? maxx : minx;
    absmaxy = maxy.y + miny.y >= 0 ? maxy : miny;
    for (auto* edge : {&maxx, &maxy, &minx, &miny, &absmaxx, &absmaxy, &absminx, &absminy}) *edge = *edge * Fine;
    oncenter = vecmagnitude.length() < 20;
}

// Closed and round is slow in water and on walls, open and wide is fast. On the ground the wheel's real shape decides.
void TireCreate::CheckShape() {
    auto far = [](Vector3 edge) { return Flat(edge).length(); };
    const float width = maxx.x - minx.x, height = maxy.y - miny.y;
    const float radiusX = (far(maxx) + far(minx)) / 2, radiusY = (far(maxy) + far(miny)) / 2;
    const bool small = (std::fabs(maxx.x) + std::fabs(minx.x)) / 2 <= 25 && (std::fabs(maxy.y) + std::fabs(miny.y)) / 2 <= 20;
    const bool round = std::fabs(far(absminx) - radiusY) <= 5 && std::fabs(far(absminy) - radiusX) <= 5;
    if (small) fspeed = 1;
    else if (oncenter) fspeed = width >= 140 ? 7 : width >= 70 ? 6 : height >= 90 ? 5 : 4;
    else if (round) fspeed = 1;
    else if (width >= 150) fspeed = height <= 60 ? 6 : 5;
    else if (width >= 100 && height > 60) fspeed = 4;
    else fspeed = width >= 50 && height > 50 ? 3 : 2;

    const float gap = Vector2::Distance(Flat(transPos[0]), Flat(transPos.Last())) / 10;
    if (gap <= 15) --fspeed;
    else if (gap <= 40) ++fspeed;
    else if (gap >= 65) fspeed += 2;
    if (std::fabs(maxx.z - maxy.z) > 10) ++fspeed;
    fspeed = std::max(fspeed, 0.f);
}

// ---- the picture ---------------------------------------------------------------------------------------------------------------

constexpr const char* CombinedName = "CombineTire";

// Draws a wheel of hundreds of pieces as one mesh, or as few as their size allows.
void TireCreate::Combine(Ref<Transform> Tires) {
    auto wheel = Tires->child(0);
    auto filters = wheel->GetComponentsInChildren<MeshFilter>();
    if (filters.empty()) return;
    List<CombineInstance> parts;
    int vertices = 0;
    auto flush = [&] {
        auto mesh = New<Mesh>();
        mesh->CombineMeshes(std::exchange(parts, {}));
        auto whole = CreateObject(CombinedName, wheel);
        whole->layer = filters[0]->object->layer;
        whole->AddComponent<MeshFilter>()->sharedMesh = mesh;
        whole->AddComponent<MeshRenderer>()->sharedMaterial(filters[0]->GetComponent<MeshRenderer>()->sharedMaterial());
    };
    for (auto& filter : filters) {
        const int more = filter->sharedMesh->vertexCount();
        if (vertices + more > 65535) {
            flush();
            vertices = 0;
        }
        vertices += more;
        parts.Add({filter->sharedMesh, 0, wheel->worldToLocal() * filter->transform->localToWorld()});
        filter->GetComponent<MeshRenderer>()->enabled(false);
    }
    flush();
}
void TireCreate::RemoveCombine(Ref<Transform> Tires) {
    auto wheel = Tires->child(0);
    for (int i = wheel->childCount() - 1; i > 0 && wheel->child(i)->name().find("Combine") != std::string::npos; --i)
        DestroyNow(wheel->child(i)->object);
}

// Lava takes the later half of the pieces. What is down to eight stays.
void TireCreate::BurnAxle(Ref<Transform> right, Ref<Transform> left) {
    for (auto& holder : {right, left}) RemoveCombine(holder);
    int pieces = PiecesOf(right).count();
    if (pieces > 8) Burn(right, left, pieces / 2);
    for (auto& holder : {right, left}) Combine(holder);
}
void TireCreate::BurntireFront() { BurnAxle(FR, FL); }
void TireCreate::BurntireBack() { BurnAxle(BR, BL); }

}
