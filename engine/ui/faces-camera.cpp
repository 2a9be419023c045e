#include "engine/draw/camera.h"

namespace engine {

// For bars and signs that stand in the scene.
class FacesCamera : public Component {
    void LateUpdate() override {
        if (auto camera = Camera::main()) transform->rotation(camera->transform->rotation());
    }
};
DESCRIBE(FacesCamera, Component) { ORDER(1000) }  // after what moves the camera

}
