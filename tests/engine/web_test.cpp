#include "engine/web/web.h"

#include <curl/curl.h>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <httplib.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <poll.h>

#include <thread>

#include "engine/frame.h"

/// What all transfers trust beside the system's authorities.
static std::string trusted;

/// Takes the place of the library's own, as no program can be told whom to trust.
extern "C" CURL* curl_easy_init() {
    static const auto make = reinterpret_cast<CURL* (*)()>(dlsym(RTLD_NEXT, "curl_easy_init"));
    CURL* transfer = make();
    curl_blob authorities{trusted.data(), trusted.size(), CURL_BLOB_COPY};
    if (!trusted.empty()) curl_easy_setopt(transfer, CURLOPT_CAINFO_BLOB, &authorities);
    return transfer;
}

namespace engine {
namespace {

/// Tells what it was asked.
WebReply Echo(const WebRequest& request) {
    std::string body = request.isPost ? "POST" : "GET";
    for (const auto& [name, value] : request.form) body += " " + name + "=" + value;
    return {.status = request.url.ends_with("/missing") ? 404 : 200, .body = body};
}

struct Asker : Object {
    std::vector<WebReply> replies;
    Flow<> Ask(std::string url, FormFields form) {
        WebReply reply = co_await Web::The().PostForm(url, form);
        replies.push_back(reply);
    }
};

class WebInside : public testing::Test {
protected:
    ~WebInside() override {
        Web::The().AnswerFrom("http://game/", nullptr);
        Web::The().faults = {};
    }
    void SetUp() override { Web::The().AnswerFrom("http://game/", Echo); }
    static void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) FrameLoop::The().Step(seconds);
    }
    Asker asker;
};

TEST_F(WebInside, AnswersInTheNextFrame) {
    asker.Ask("http://game/call", {{"data", "ä&b"}, {"data2", "1"}}).Detach();
    EXPECT_TRUE(asker.replies.empty());
    Frames(1);
    ASSERT_EQ(asker.replies.size(), 1u);
    EXPECT_EQ(asker.replies[0].body, "POST data=ä&b data2=1");
    EXPECT_FALSE(asker.replies[0].IsNetworkError());
}

TEST_F(WebInside, FaultsComeOnDemand) {
    WebCall missing = Web::The().Get("http://game/missing");
    Frames(1);
    EXPECT_TRUE(missing.Reply().IsHttpError());
    EXPECT_FALSE(missing.Reply().IsNetworkError());

    Web::The().faults.delay = 1;
    WebCall slow = Web::The().Get("http://game/");
    WebCall tooSlow = Web::The().Get("http://game/", 0.5);
    Frames(8);
    EXPECT_FALSE(slow.IsOver());
    EXPECT_EQ(tooSlow.Reply().outcome, WebReply::TimedOut);
    Frames(3);
    EXPECT_EQ(slow.Reply().body, "GET");

    Web::The().faults = {.drop = true};
    WebCall dropped = Web::The().Get("http://game/");
    Frames(1);
    EXPECT_EQ(dropped.Reply().outcome, WebReply::Dropped);
}

TEST_F(WebInside, AnAnswerMayBeTheLastFromItsAddress) {
    const std::string farewell = "closed until further notice";
    Web::The().AnswerFrom("http://game/", [farewell](const WebRequest&) {
        Web::The().AnswerFrom("http://game/", nullptr);
        return WebReply{.body = farewell};
    });
    WebCall last = Web::The().Get("http://game/");
    Frames(1);
    EXPECT_EQ(last.Reply().body, farewell);
}

/// The same function behind a real socket.
class WebOutside : public testing::Test {
protected:
    WebOutside() {
        const auto handler = [](const httplib::Request& request, httplib::Response& response) {
            WebRequest asked{.url = request.path, .isPost = request.method == "POST"};
            for (const auto& [name, value] : request.params) asked.form.emplace_back(name, value);
            const WebReply reply = Echo(asked);
            response.status = reply.status;
            response.set_content(reply.body, "text/plain");
        };
        _server.Get("/half", [](const httplib::Request&, httplib::Response& response) {
            response.set_content_provider(1000, "text/plain", [](size_t, size_t, httplib::DataSink& sink) {
                sink.write("begun", 5);
                return false;
            });
        });
        _server.Get("/slow", [this](const httplib::Request&, httplib::Response&) {
            while (!_isOver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
        _server.Get("/endless", [this](const httplib::Request&, httplib::Response& response) {
            const auto goOn = [this](size_t, httplib::DataSink& sink) {
                return !_isOver && sink.write(_megabyte.data(), _megabyte.size());
            };
            const auto hangUp = [this](bool) { hungUp = true; };
            response.set_chunked_content_provider("application/octet-stream", goOn, hangUp); // so it isn't packed
        });
        _server.Post("/large",
                     [](const httplib::Request&, httplib::Response& response, const httplib::ContentReader& read) {
                         size_t bytes = 0;
                         read([&bytes](const char*, size_t more) { return bytes += more, true; });
                         response.set_content(std::to_string(bytes), "text/plain");
                     });
        _server.set_write_timeout(30);       // or a client that only stops reading seems to have hung up
        _server.set_keep_alive_max_count(1); // or it waits for more when it should stop
        _server.Get(".*", handler);
        _server.Post(".*", handler);
        address = "http://127.0.0.1:" + std::to_string(_server.bind_to_any_port("127.0.0.1"));
        _thread = std::thread([this] { _server.listen_after_bind(); });
    }
    ~WebOutside() override {
        _isOver = true;
        _server.stop();
        _thread.join();
    }
    static const WebReply& WaitFor(const WebCall& call) {
        for (int i = 0; i < 5000 && !call.IsOver(); ++i) {
            FrameLoop::The().Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return call.Reply();
    }
    std::string address;
    std::atomic<bool> hungUp = false; ///< the client that asked for "/endless"

private:
    const std::string _megabyte = std::string(1'000'000, 'x');
    httplib::Server _server;
    std::thread _thread;
    std::atomic<bool> _isOver = false;
};

TEST_F(WebOutside, TellsRepliesErrorsAndSilenceApart) {
    const std::string text = "{\"a\":\"ä + 100% & b=c\"}";
    WebCall posted = Web::The().PostForm(address + "/call", {{"data", text}, {"data2", "x"}});
    WebCall missing = Web::The().Get(address + "/missing");
    WebCall half = Web::The().Get(address + "/half");
    WebCall slow = Web::The().Get(address + "/slow", 0.1);
    WebCall nobody = Web::The().Get("http://127.0.0.1:1/");
    WebCall noAddress = Web::The().Get("file:///etc/hostname");
    EXPECT_EQ(WaitFor(posted).body, "POST data=" + text + " data2=x");
    EXPECT_EQ(posted.Reply().status, 200);
    EXPECT_EQ(WaitFor(missing).status, 404);
    EXPECT_EQ(missing.Reply().body, "GET");
    EXPECT_FALSE(missing.Reply().IsNetworkError());
    EXPECT_EQ(WaitFor(half).outcome, WebReply::Dropped);
    EXPECT_EQ(WaitFor(slow).outcome, WebReply::TimedOut);
    EXPECT_EQ(WaitFor(nobody).outcome, WebReply::Dropped);
    EXPECT_EQ(WaitFor(noAddress).outcome, WebReply::Dropped);
}

/// A key and a certificate for this machine, which everybody trusts for as long as it stands.
struct Certificate {
    Certificate() {
        X509_set_version(*this, X509_VERSION_3);
        X509_gmtime_adj(X509_getm_notBefore(*this), 0);
        X509_gmtime_adj(X509_getm_notAfter(*this), 3600);
        X509_set_pubkey(*this, key.get());
        X509_NAME* issuer = X509_get_subject_name(*this);
        X509_NAME_add_entry_by_txt(issuer, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1,
                                   0);
        X509_set_issuer_name(*this, issuer);
        X509_EXTENSION* name = X509V3_EXT_nconf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
        X509_add_ext(*this, name, -1);
        X509_EXTENSION_free(name);
        X509_sign(*this, key.get(), EVP_sha256());
        const std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new(BIO_s_mem()), &BIO_free);
        PEM_write_bio_X509(text.get(), *this);
        char* characters = nullptr;
        const long size = BIO_get_mem_data(text.get(), &characters);
        trusted.assign(characters, static_cast<size_t>(size));
    }
    ~Certificate() { trusted.clear(); }
    operator X509*() const { return certificate.get(); }

    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{EVP_EC_gen("P-256"), &EVP_PKEY_free};
    const std::unique_ptr<X509, decltype(&X509_free)> certificate{X509_new(), &X509_free};
};

/// Nobody on the way may read what a login sends.
TEST_F(WebOutside, OnlyAnAddressThatSaysSoLeadsThroughTheOpen) {
    WebCall unsaid = Web::The().Get(address.substr(std::string("http://").size()) + "/call");
    EXPECT_EQ(WaitFor(unsaid).outcome, WebReply::Dropped);

    const Certificate certificate;
// Newer servers want it in another way, which those of Debian 12 don't know.
#pragma clang diagnostic ignored "-Wdeprecated-declarations"
    httplib::SSLServer secure(certificate, certificate.key.get());
    secure.set_keep_alive_max_count(1);
    secure.Get("/here", [](const auto&, httplib::Response& reply) { reply.set_content("safe", "text/plain"); });
    secure.Post("/login",
                [this](const auto&, httplib::Response& reply) { reply.set_redirect(address + "/login", 307); });
    const std::string safeAddress = "https://127.0.0.1:" + std::to_string(secure.bind_to_any_port("127.0.0.1"));
    std::thread thread([&secure] { secure.listen_after_bind(); });
    WebCall here = Web::The().Get(safeAddress + "/here"), login = Web::The().PostForm(safeAddress + "/login", {});
    EXPECT_EQ(WaitFor(here).body, "safe");
    EXPECT_EQ(WaitFor(login).outcome, WebReply::Dropped);
    secure.stop();
    thread.join();
}

TEST_F(WebOutside, AReplyThatNeverEndsIsDropped) {
    WebCall endless = Web::The().Get(address + "/endless");
    EXPECT_EQ(WaitFor(endless).outcome, WebReply::Dropped);
    EXPECT_EQ(endless.Reply().error, "the reply is too long");
    EXPECT_EQ(endless.Reply().body, "");
}

TEST_F(WebOutside, LettingGoEndsTheTransfer) {
    std::optional<WebCall> endless = Web::The().Get(address + "/endless");
    for (int i = 0; i < 20; ++i) FrameLoop::The().Step(0.001);
    endless.reset();
    FrameLoop::The().Step(0.001);
    for (int i = 0; i < 5000 && !hungUp; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(hungUp);
}

TEST_F(WebOutside, PostsValuesOfManyMegabytes) {
    WebCall posted = Web::The().PostForm(address + "/large", {{"data", std::string(9'000'000, '{')}});
    EXPECT_EQ(WaitFor(posted).body, std::to_string(5 + 3 * 9'000'000));
}

/// The server keeps the connection after an answer, and then breaks every connection that brings a form.
TEST(WebPosts, AreSentOnceThoughTheConnectionBreaks) {
    const int door = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in here{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof here;
    ASSERT_EQ(bind(door, reinterpret_cast<sockaddr*>(&here), size) | listen(door, 5), 0);
    getsockname(door, reinterpret_cast<sockaddr*>(&here), &size);
    int posts = 0;
    std::thread server([door, &posts] {
        char asked[1000];
        const std::string_view answer = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
        const int kept = accept(door, nullptr, nullptr);
        recv(kept, asked, sizeof asked, 0);
        send(kept, answer.data(), answer.size(), 0);
        pollfd guests[] = {{door, POLLIN, 0}, {kept, POLLIN, 0}};
        while (poll(guests, 2, posts == 0 ? -1 : 300) > 0) { // until nobody comes any more
            const int guest = guests[1].revents ? std::exchange(guests[1].fd, -1) : accept(door, nullptr, nullptr);
            if (recv(guest, asked, sizeof asked, 0) > 0) ++posts;
            close(guest);
        }
        close(guests[1].fd);
    });
    const std::string address = "http://127.0.0.1:" + std::to_string(ntohs(here.sin_port));
    const auto waitFor = [](const WebCall& call) {
        while (!call.IsOver()) FrameLoop::The().Step(0.001);
        return call.Reply();
    };
    EXPECT_EQ(waitFor(Web::The().Get(address)).status, 200);
    EXPECT_TRUE(waitFor(Web::The().PostForm(address, {{"pay", "40"}})).IsNetworkError());
    server.join();
    close(door);
    EXPECT_EQ(posts, 1);
}

} // namespace
} // namespace engine
