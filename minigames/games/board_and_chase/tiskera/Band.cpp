#include "minigames/games/board_and_chase/tiskera/Ring.h"
#include "engine/core/describe.h"

namespace Tiskera {

// Makes a ring's mesh, and stretches it between two holes of the board. One sees a round cord. Below it hangs an unseen wall that
// only probes meet: so a ring catches those that pass under it, and none that pass over it.
class Band : public Component {
public:
    Vector2 head, end;   // the holes
    float pitch = 0.4f;  // from one hole to the next

    void Awake() override;

private:
    static Ref<Mesh> MakeMesh();
};

constexpr float Bend = GameData::RingMinLength / 2, Travel = GameData::RingMaxLength - GameData::RingMinLength;
constexpr float CordRadius = 0.023f, WallDepth = 0.4f, WobbleWidth = 0.035f;
constexpr int BendSteps = 7, StrandSteps = 6, CordSides = 8;

Ref<Mesh> Band::MakeMesh() {
    struct Station {
        float along;  // 0 at the End, 1 at the Head
        Vector3 outwards;
    };
    List<Station> round;
    for (float side : {1.f, -1.f}) {
        float tip = (side + 1) / 2;
        for (int i = 0; i <= BendSteps; ++i)
            round.Add({tip, Quaternion::Euler({0, 180.f * float(i) / BendSteps, 0}) * Vector3(0, 0, side)});
        for (int i = 1; i < StrandSteps; ++i) round.Add({tip - side * float(i) / StrandSteps, {0, 0, -side}});
    }

    auto mesh = New<Mesh>();
    mesh->blendShapes = {{"End", {}}, {"Head", {}}, {"Wobble", {}}};
    List<Vector3> points;
    auto sweep = [&](const List<Vector2>& profile, float wobble) {  // outwards and up from the ring's inner side
        List<int> triangles;
        const int first = points.count(), n = profile.count();
        for (int s = 0; s < round.count(); ++s)
            for (int p = 0; p < n; ++p) {
                auto [along, outwards] = round[s];
                auto at = [&](int ds, int dp) { return first + (s + ds) % round.count() * n + (p + dp) % n; };
                points.Add(Vector3((along - 0.5f) * Travel, profile[p].y, 0) + outwards * (Bend + profile[p].x));
                mesh->blendShapes[EndShape].offsets.Add({(1 - along) * Travel, 0, 0});
                mesh->blendShapes[HeadShape].offsets.Add({-along * Travel, 0, 0});
                mesh->blendShapes[WobbleShape].offsets.Add(outwards * (std::sin(along * Pi) * wobble));
                triangles.AddRange(List<int>{at(0, 0), at(1, 0), at(1, 1), at(0, 0), at(1, 1), at(0, 1)});
            }
        return triangles;
    };
    List<Vector2> cord;  // just below the ring's own probes, also when it wobbles
    for (int i = 0; i < CordSides; ++i) {
        float angle = 2 * Pi * float(i) / CordSides;
        cord.Add(Vector2(1 + std::cos(angle), std::sin(angle) - 1.1f) * CordRadius);
    }
    auto seen = sweep(cord, WobbleWidth),
         unseen = sweep({{0, 0.01f}, {0, -WallDepth}, {2 * CordRadius, -WallDepth}, {2 * CordRadius, 0.01f}}, 0);
    mesh->vertices(std::move(points));
    mesh->subMeshes({seen, unseen});
    mesh->RecalculateNormals();
    return mesh;
}

void Band::Awake() {
    Vector2 middle = (head + end) * (pitch / 2), span = (head - end) * pitch;
    auto group = transform->parent();
    group->SetPlace({middle.x, group->position().y, middle.y}, Quaternion::Euler({0, std::atan2(-span.y, span.x) * RadToDeg, 0}));
    auto skin = GetComponent<SkinnedMeshRenderer>();
    skin->sharedMesh = MakeMesh();
    float slack = GameData::RingMaxLength - span.length() - 2 * PegInset;
    for (Shape shape : {EndShape, HeadShape}) skin->SetBlendShapeWeight(shape, slack / 2 / GameData::GetRatio);
}

}

DESCRIBE(Tiskera::Band, engine::Component) { FIELDS(head, end, pitch) }
