#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/record/json.h"

namespace engine {
class Fields;
}

/// Lotteries that a game and its server draw alike. A gacha is a lottery: one of its chests is drawn by its weight, and
/// what lies in that by the chances of its lines. Prizes are named by category.
///
///     GachaController lottery;
///     lottery.SetDefinition(definition);      // {"categories": …, "gachas": …}, as a spreadsheet gives it (sheets.h)
///     const auto prizes = lottery.Launch("TIN");      // [{"min":1,"max":3,"json":"gems",…},…]
namespace game::kit {

/// The parts of a text between the separators, as they are. An empty text has one empty part.
std::vector<std::string> Split(std::string_view text, std::string_view separator);

struct PrizeCategory {
    std::string type;
    std::string json; ///< which one it is; "%a,b,c" is any of these three
    void List(engine::Fields& f);
};

/// Prizes that are all equally likely.
class Category {
public:
    virtual ~Category() = default;
    std::vector<PrizeCategory> prizes;

    /// There has to be one.
    virtual const PrizeCategory& GetRandomPrize() const;
    virtual void RemoveJsonFromPrizes(std::string_view json);
};

/// A line of a chest: so many prizes of a category.
class PrizeChest {
public:
    virtual ~PrizeChest() = default;
    std::string category;
    int qty = 0;
    std::string force_qty;  ///< how much of each: "2-5", or "4"
    double probability = 1; ///< of each; after one that isn't drawn the line ends
    bool highlight = false;

    virtual int GetMin() const;
    virtual int GetMax() const;
    virtual int GetFinalQuantity() const;
    void List(engine::Fields& f);
};

struct Chest {
    std::string id;
    int weight = 0;
    int force_total = 0;                ///< what the prizes of the lines below have to add up to; 0: anything
    std::vector<int> force_qty_columns; ///< numbers of lines in `prizes`, from 1
    std::vector<std::shared_ptr<PrizeChest>> prizes;
    void List(engine::Fields& f);
};

struct PrizeResult {
    std::string type;
    int value = 0; ///< how much of it
    bool highlight = false;
    std::string json;
    int max = 0, min = 0;
    void List(engine::Fields& f);
};

/// Whoever derives from it can do any step in another way.
class GachaController {
public:
    virtual ~GachaController() = default;
    engine::Json definition;
    engine::OrderedMap<std::string, std::shared_ptr<Category>> categories;
    engine::OrderedMap<std::string, std::vector<std::shared_ptr<Chest>>> gachas;

    /// Adds what it says, and replaces what has the same name.
    virtual void SetDefinition(std::string_view json);
    /// Draws the prizes. They are used up: for another draw like this one set the definition again. Nothing if there is
    /// no such lottery, or no chest in it.
    virtual std::optional<std::string> Launch(std::string_view gachaName);
    /// Null where there is none.
    virtual std::shared_ptr<Chest> GetRandomChest(std::string_view gachaName) const;
    virtual void RemoveJsonFromCategoriesPrizes(std::string_view json);

private:
    struct Drawn;
    void DrawLine(PrizeChest& line, Drawn& drawn) const;
};

} // namespace game::kit
