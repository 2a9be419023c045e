#pragma once
#include "engine/draw/camera.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/block_and_path/pirrosk/Grid.h"

namespace Pirrosk {

// A designer's sheet: paints elements onto an empty grid. It has a scene of its own, and stores nothing.
class MapCreator : public Component {
public:
    Ref<Text> titleText;
    Ref<MapNodeFactory> NodeFactory;
    Ref<Collider2D> Background;  // takes the paint, and the grid's size
    Ref<Camera> GameCamera;
    Ref<InputField> WidthField, HeightField;
    bool Continue = false;  // paint for as long as the finger is down
    Grid grids;
    int selectIndex = -1;  // the template in hand; -1: the eraser

    int Width() const { return MapUtils::Width(grids); }
    int Height() const { return grids.count(); }

    void Awake() override { NodeFactory->Init(transform); }
    void Update() override;
    void OnDestroy() override { NodeFactory->Dispose(); }
    void SetSelectIndex(int index) { selectIndex = index - 1; }
    void ResetMap();
    void LoadMap();
    void SaveMap() {}

private:
    void Paint();

    bool press = false;
};

}
