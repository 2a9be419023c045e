#pragma once
#include "engine/core/describe.h"

// The links that the app was opened with, in their order.
class DeepLink {
public:
    using Links = std::vector<std::string>;
    static void AddDeepLink(const std::string& deeplink) { deeplinkSet->push_back(deeplink); }
    static engine::SharedRef<Links> GetDeepLink() { return deeplinkSet; }  // the list itself: later links show in it

private:
    static inline const auto deeplinkSet = std::make_shared<Links>();
};
