/*
 * Turns a handler, its types hidden behind fill, into an entry of handlers_ under the type id of
 * its request. Answering checks for a player first, then the type, and only then creates the
 * response to be filled.
 */
#include "gate/server/Services.h"

#include "framework/core/types/Value.h"

namespace Gate::Server {

void Services::AddAny(const Varnis::TypeInfo& asked, const Varnis::TypeInfo& answered, bool needsPlayer,
                      Fill fill, bool isForGood, Before before) {
    const auto create = [&answered] { return answered.Create().As<Ref<Object>>(); };
    const auto refuse = [create](std::int32_t code) {
        const Ref<Object> response = create();
        if (const auto coded = response.As<Varnis::Protocol::Response>()) coded->s2c_code = code;
        return response;
    };
    const auto answer = [&asked, needsPlayer, create, refuse, fill = std::move(fill)](
                            PlayerSession& session, const Ref<Object>& request) {
        if (needsPlayer && session.InGame() == nullptr) return refuse(Varnis::Protocol::Response::CODE_ERROR);
        // fill casts without a check, so no other type may get past here.
        if (request->GetType() != asked) throw Varnis::InvalidCastException();
        const Ref<Object> response = create();
        fill(session, *request, *response);
        return response;
    };
    // A second handler for the same request replaces the first.
    handlers_[codec_->GetTypeID(asked)] = {answer, refuse, isForGood, std::move(before)};
}

}  // namespace Gate::Server
