#include "engine/world/light.h"

#include <cmath>
#include <glm/common.hpp>
#include <vector>

#include "engine/text/content.h"

namespace engine {

GlobalValues& GlobalValues::The() {
    static GlobalValues values;
    return values;
}

void GlobalValues::Set(std::string_view name, const glm::vec4& value) {
    _values.insert_or_assign(std::string(name), value);
}

glm::vec4 GlobalValues::Get(std::string_view name) const {
    const auto known = _values.find(name);
    return known == _values.end() ? glm::vec4(0) : known->second;
}

namespace {

struct Moment {
    float hour;
    Light light;
};

glm::vec3 ReadColour(Line& line, std::string_view name) {
    if (!line.Take(name)) line.Fail("the colours of sun, sky and ground are needed");
    const float red = line.Number("red"), green = line.Number("green");
    return {red, green, line.Number("blue")};
}

std::vector<Moment> ReadMoments() {
    std::vector<Moment> moments;
    ReadRows("models/light.txt", [&moments](Line& line) {
        Moment moment{line.Number("an hour"), {}};
        moment.light.sun = ReadColour(line, "sun");
        moment.light.sky = ReadColour(line, "sky");
        moment.light.ground = ReadColour(line, "ground");
        if (!line.Take("lamps")) line.Fail("it must say how much the lamps are on");
        moment.light.lamps = line.Number("a share");
        if (!moments.empty() && moment.hour <= moments.back().hour) line.Fail("hours must rise");
        line.End();
        moments.push_back(moment);
    });
    if (moments.empty()) moments.push_back({12, {}});
    return moments;
}

} // namespace

Light Light::At(float day) {
    static const std::vector<Moment> moments = ReadMoments();
    const float hour = (day - std::floor(day)) * 24;
    size_t next = 0;
    while (next < moments.size() && moments[next].hour <= hour) ++next;
    const Moment& from = moments[(next + moments.size() - 1) % moments.size()];
    const Moment& to = moments[next % moments.size()];
    const float length = to.hour - from.hour + (to.hour > from.hour ? 0 : 24);
    const float passed = hour - from.hour + (hour >= from.hour ? 0 : 24);
    const float share = passed / length;
    return {glm::mix(from.light.sun, to.light.sun, share), glm::mix(from.light.sky, to.light.sky, share),
            glm::mix(from.light.ground, to.light.ground, share), glm::mix(from.light.lamps, to.light.lamps, share)};
}

} // namespace engine
