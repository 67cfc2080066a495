#include "kit/prizes/gacha.h"

#include <algorithm>
#include <climits>

#include "engine/base/parse.h"
#include "engine/base/random.h"
#include "engine/record/fields.h"
#include "kit/base/collections.h"

namespace game::kit {
namespace {

using engine::Json;

int Random(int64_t below) {
    return engine::Random::The().Int(0, static_cast<int>(std::min<int64_t>(below, INT_MAX)));
}

int ToInt(std::string_view text) {
    return engine::ParseNumber<int>(text).value_or(0);
}

PrizeResult DrawPrize(const PrizeChest& line, const Category& category) {
    const PrizeCategory& prize = category.GetRandomPrize();
    std::string json = prize.json;
    if (json.starts_with('%')) {
        const auto choices = Split(std::string_view(json).substr(1), ",");
        json = choices[static_cast<size_t>(Random(static_cast<int>(choices.size())))];
    }
    return {prize.type, line.GetFinalQuantity(), line.highlight, std::move(json), line.GetMax(), line.GetMin()};
}

/// Makes the prizes add up to the total, as far as their min and max allow.
void Force(int64_t total, const std::vector<PrizeResult*>& prizes) {
    int64_t missing = total;
    for (const PrizeResult* prize : prizes) missing -= prize->value;
    for (PrizeResult* prize : prizes) {
        if (missing == 0) return;
        const int64_t wanted = prize->value + missing;
        const int64_t value =
            missing < 0 ? std::max<int64_t>(wanted, prize->min) : std::min<int64_t>(wanted, prize->max);
        missing -= value - prize->value;
        prize->value = static_cast<int>(value);
    }
}

} // namespace

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> parts;
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + separator.size()))
        parts.emplace_back(text.substr(0, end));
    parts.emplace_back(text);
    return parts;
}

void PrizeCategory::List(engine::Fields& f) {
    f("type", type)("json", json);
}

// Category

const PrizeCategory& Category::GetRandomPrize() const {
    return prizes.at(static_cast<size_t>(Random(static_cast<int64_t>(prizes.size()))));
}

void Category::RemoveJsonFromPrizes(std::string_view json) {
    std::erase_if(prizes, [json](const PrizeCategory& prize) { return prize.json == json; });
}

// PrizeChest

int PrizeChest::GetMin() const {
    return ToInt(Split(force_qty, "-").front());
}

int PrizeChest::GetMax() const {
    const auto bounds = Split(force_qty, "-");
    return ToInt(bounds[bounds.size() > 1 ? 1 : 0]);
}

int PrizeChest::GetFinalQuantity() const {
    return GetMin() + Random(int64_t{GetMax()} - GetMin() + 1);
}

void PrizeChest::List(engine::Fields& f) {
    f("category", category)("qty", qty)("force_qty", force_qty)("probability", probability, engine::KeepOnNull);
    f("hightlight", highlight);
}

void Chest::List(engine::Fields& f) {
    std::vector<std::optional<int>> columns(force_qty_columns.begin(), force_qty_columns.end()); // null for no number
    f("id", id)("weight", weight)("force_total", force_total)("force_total_columns", columns, engine::Replace);
    f("prizes", prizes);
    if (!f.IsReading()) return;
    force_qty_columns.clear();
    for (const auto& column : columns) force_qty_columns.push_back(column.value_or(0));
}

void PrizeResult::List(engine::Fields& f) {
    f("min", min)("max", max)("json", json)("highlight", highlight)("value", value)("type", type);
}

// GachaController

void GachaController::SetDefinition(std::string_view json) {
    definition = Json::Parse(json);
    const Json *prizes = definition.Find("categories"), *lotteries = definition.Find("gachas");
    if (!prizes || !lotteries) throw engine::JsonError("a lottery needs categories and gachas");
    engine::OrderedMap<std::string, std::vector<PrizeCategory>> read;
    engine::Codec<decltype(read)>::Read(*prizes, read);
    for (auto& [name, list] : read) {
        const auto category = std::make_shared<Category>();
        category->prizes = std::move(list);
        categories.Set(name, category);
    }
    engine::Codec<decltype(gachas)>::Read(*lotteries, gachas);
}

/// What was drawn so far.
struct GachaController::Drawn {
    std::vector<PrizeResult> prizes;
    std::vector<std::vector<size_t>> lines; ///< for each line, the indices of its prizes that aren't repeats
};

void GachaController::DrawLine(PrizeChest& line, Drawn& drawn) const {
    constexpr int chances = 10000, maxTries = 15;
    std::vector<size_t>& own = drawn.lines.emplace_back();
    const auto* category = categories.Find(line.category);
    if (!category || (*category)->prizes.empty()) return;
    for (; line.qty >= 1 && line.probability * chances > Random(chances); --line.qty) {
        PrizeResult prize;
        bool isRepeat = true;
        for (int tries = 0; isRepeat && tries < maxTries; ++tries) {
            prize = DrawPrize(line, **category);
            isRepeat = std::ranges::any_of(drawn.prizes, [&prize](const PrizeResult& other) {
                return other.type == prize.type && other.json == prize.json;
            });
        }
        if (!isRepeat) own.push_back(drawn.prizes.size());
        drawn.prizes.push_back(std::move(prize));
    }
}

std::optional<std::string> GachaController::Launch(std::string_view gachaName) {
    const std::shared_ptr<Chest> chest = GetRandomChest(gachaName);
    if (!chest) return std::nullopt;
    Drawn drawn;
    for (const auto& line : chest->prizes) DrawLine(*line, drawn);
    if (chest->force_total > 0) {
        std::vector<PrizeResult*> forced; // the latest of each line first
        for (const int column : chest->force_qty_columns) {
            auto places = ValueAt(drawn.lines, column - 1, {});
            for (; !places.empty(); places.pop_back()) forced.push_back(&drawn.prizes[places.back()]);
        }
        Force(chest->force_total, forced);
    }
    return engine::Write(drawn.prizes).Write();
}

std::shared_ptr<Chest> GachaController::GetRandomChest(std::string_view gachaName) const {
    const auto* chests = gachas.Find(gachaName);
    if (!chests) return nullptr;
    int64_t sum = 0;
    for (const auto& chest : *chests) sum += chest->weight;
    int64_t left = Random(sum);
    for (const auto& chest : *chests)
        if ((left -= chest->weight) < 0) return chest;
    return nullptr;
}

void GachaController::RemoveJsonFromCategoriesPrizes(std::string_view json) {
    for (const auto& [name, category] : categories) category->RemoveJsonFromPrizes(json);
}

} // namespace game::kit
