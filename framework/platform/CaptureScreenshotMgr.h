#pragma once
#include "engine/core/component.h"

namespace engine {
class Texture;
}

namespace CaptureImage {
using namespace engine;

// Saves pictures of the screen among the phone's photos.
class CaptureScreenshotMgr : public Component {
public:
    static Ref<CaptureScreenshotMgr> Instance();
    void CaptureScreenshot();                                    // the file comes a frame later
    std::string ScreenshotPath();                                // the folder, which then exists
    std::string NewPicture(const std::string& ending = ".jpg");  // a file in it, named by the time
    Ref<Texture> DeCompress(Ref<Texture> source);                // a copy whose pixels can be read

private:
    Routine Capture();
};

}
