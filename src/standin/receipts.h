#pragma once

#include <filesystem>
#include <vector>

#include "engine/record/fields.h"
#include "game/shop/platform_store.h"

namespace game::standin {

/// What was paid, as the platform's store knows it on all of the player's devices. No money moves.
class Receipts {
public:
    /// Kept in this file, and in a copy of it; empty: as long as this lives.
    explicit Receipts(std::filesystem::path file);

    /// By the store's clock.
    static engine::DateTime Now();

    /// The new one. None if the disk doesn't take it: then nothing is paid.
    std::optional<StoreReceipt> Pay(std::string_view product, std::string_view saleId = {});
    /// It comes no more, but the store still knows of it.
    void Finish(std::string_view id);

    std::vector<StoreReceipt> Unfinished() const;
    /// Null if nobody has paid that.
    const StoreReceipt* Find(std::string_view id) const;
    /// Null if that was never paid.
    const StoreReceipt* FindLast(std::string_view product) const;

private:
    struct Kept : StoreReceipt {
        bool isFinished = false;
        void List(engine::Fields& f) {
            f("id", id)("product", product)("saleId", saleId)("date", date)("isFinished", isFinished);
        }
    };
    bool Read(const std::filesystem::path& file);
    bool Keep(std::vector<Kept> receipts);

    std::filesystem::path _file, _copy;
    std::vector<Kept> _receipts;
};

} // namespace game::standin
