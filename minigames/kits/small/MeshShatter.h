#pragma once
#include "engine/draw/assets/material.h"
#include "minigames/kits/small/MeshInfo.h"

namespace kits {

// Breaks its object, with all that can be seen below it, into falling pieces that can break again.
class MeshShatter : public Component {
public:
    int cuts = 5;  // for one blow
    int generation = 1, generationLimit = 6;
    Color cutColor = Color::white;  // of the new faces
    Rect cutArea{0, 0, 1, 1};       // and their part of the texture

    void Shatter(Vector3 point);  // in the world

private:
    struct Part {  // what has one material
        MeshInfo mesh;
        Ref<Material> material;
        int solid = 0;  // a closed one consists of all the parts with its number
    };
    using Piece = List<Part>;

    Piece Whole() const;
    std::pair<Piece, Piece> Cut(const Piece& piece, Vector3 point, Vector3 normal, Ref<Material> cutMaterial) const;
    void Drop(const Piece& piece, Vector3 point);
};

}
