// Between the client and the server: requests and replies are refused, cut off, late, repeated and damaged. What
// happens is drawn from a seed, and frames are the only clock. It also watches the server: no request may be applied
// twice.
#pragma once

#include "core/ASArray.h"
#include "core/Bytes.h"
#include "core/Chance.h"
#include "core/Json.h"
#include "platform/device/Transfer.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>

class BadLine {
public:
    explicit BadLine(std::uint64_t seed, std::function<std::string(const std::string&, const std::string&)> server)
        : chance_(seed), server_(std::move(server)) {
        device::Transfer::carrier = [this](const std::shared_ptr<device::Transfer>& transfer) { carry(transfer); };
    }
    ~BadLine() { device::Transfer::carrier = {}; }

    void passFrame() {
        frame_++;
        while (!due_.empty() && due_.begin()->first <= frame_) due_.extract(due_.begin()).mapped()();
    }
    // A server that has started anew answers a late copy of a login once more. Nobody waits for that any longer.
    void forgetLogins() {
        std::erase_if(replies_,
                      [](const auto& reply) { return reply.second.find("\"sessionID\"") != std::string::npos; });
    }
    int draw(int max) { return chance_.integer(0, max); }

private:
    void at(int frame, std::function<void()> call) { due_.emplace(frame, std::move(call)); }

    void carry(const std::shared_ptr<device::Transfer>& transfer) {
        const int there = frame_ + 1 + draw(3), back = there + 1 + draw(3);
        const auto fail = [transfer](const char* error) { transfer->finish({error}); };
        const auto answer = [transfer](const std::string& text) {
            transfer->finish({{}, std::int64_t(text.size()), QuenCore::Bytes(text.begin(), text.end()), {}});
        };
        const auto arrive = [this, transfer] { return reachServer(transfer->request); };

        if (outage_ == 0 && draw(60) == 0) outage_ = 1 + draw(12);
        if (outage_ > 0) {
            outage_--;
            at(there, [=] { fail("connection refused"); });
            return;
        }
        switch (draw(20)) {
        case 0: // the server never hears of it
            at(there, [=, status = draw(2)] {
                fail(status ? "The requested URL returned error: 503" : "The requested URL returned error: 403");
            });
            return;
        case 1: // done, but the client doesn't know
            at(there, arrive);
            at(back, [=] { fail("connection reset"); });
            return;
        case 2: // given up, and then it arrives all the same
            at(there, [=] { fail("timed out"); });
            at(there + draw(400), arrive);
            return;
        case 3: // again, at any time
            at(there + draw(400), arrive);
            break;
        case 4:
            if (draw(4) != 0) break;
            at(there, [=, this] {
                const std::string text = arrive();
                const std::string damaged[] = {"", "<html>Please sign in to this network</html>",
                                               R"({"message":"Forbidden"})", text.substr(0, text.size() / 2)};
                answer(damaged[draw(4)]);
            });
            return;
        }
        at(there, [=, this] {
            const std::string text = arrive();
            at(back, [=] { answer(text); });
        });
    }

    std::string reachServer(const device::TransferRequest& request) {
        const std::string command = request.url.substr(request.url.find("gateway/") + 8);
        const std::string body(QuenCore::textOf(*request.body));
        const std::string reply = server_(command, body);
        const QuenCore::ObjectRef decoded = QuenCore::Json::decode(reply).as<QuenCore::ObjectRef>();
        if (!decoded->get("results").isArray()) return reply; // refused
        std::string contents;
        for (const QuenCore::Value& result : *decoded->get("results").array())
            contents += QuenCore::Json::encode(result.object()->get("data"));
        if (contents.find("\"fail\"") != contents.npos) return reply;
        const auto [former, isFirst] = replies_.emplace(body, contents);
        EXPECT_TRUE(isFirst || former->second == contents) << "applied twice: " << contents;
        return reply;
    }

    QuenCore::Chance chance_;
    const std::function<std::string(const std::string&, const std::string&)> server_;
    int frame_ = 0, outage_ = 0; // requests still to be refused
    std::multimap<int, std::function<void()>> due_;
    std::map<std::string, std::string> replies_;
};
