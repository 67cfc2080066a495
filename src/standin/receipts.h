#pragma once

#include <vector>

#include "engine/record/fields.h"
#include "game/shop/platform_store.h"

namespace game::standin {

class Ledger;

/// By the clock of the server and the store, in seconds since 1970.
int64_t Now();

/// What was paid, as the platform's store knows it on all of the player's devices. No money moves.
class Receipts {
public:
    explicit Receipts(Ledger& ledger);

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
    /// Either as a whole or not at all.
    bool Keep(std::vector<Kept> receipts);

    Ledger* _ledger;
    std::vector<Kept> _receipts;
};

} // namespace game::standin
