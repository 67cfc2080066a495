#pragma once

#include "engine/record/json.h"

namespace game {

/// The far end of an analytics service: a file beside the saved game that gets a line for everything the service is
/// told. When it has grown long, it starts anew; the one before is kept.
class AnalyticsService {
public:
    explicit AnalyticsService(std::string name) : _name(std::move(name)) {}
    void Tell(std::string_view what, engine::Json::Object details = {}) const;

private:
    std::string _name;
};

} // namespace game
