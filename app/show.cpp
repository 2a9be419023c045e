// Takes a picture of one template, without a game around it: show gallery/showroom/props.prefab props.png [SECONDS [WIDTH HEIGHT]]
#include "engine/core/asset.h"
#include "engine/core/engine.h"
#include "engine/draw/output/picture.h"

using namespace engine;

int main(int count, char** words) {
    if (count < 3) {
        std::puts("show TEMPLATE PICTURE [SECONDS [WIDTH HEIGHT]]: a picture of ./content/TEMPLATE");
        return 2;
    }
    auto Number = [&](int i, double otherwise) { return i < count ? std::atof(words[i]) : otherwise; };
    auto Pixels = [&](int i, int otherwise) { return int(std::clamp(Number(i, otherwise), 16., 8192.)); };
    Start({.headless = true, .width = Pixels(4, 1080), .height = Pixels(5, 1920), .frameSeconds = 1 / 60.});
    AddAssetSource(FolderSource("content"));
    bool shown = false;
    if (auto wanted = Load<Template>(words[1])) {
        Instantiate(wanted);
        do Frame();
        while (Time::unscaledTime() < Number(3, 0));
        shown = SavePicture(words[2]);
    }
    Stop();
    return !shown;
}
