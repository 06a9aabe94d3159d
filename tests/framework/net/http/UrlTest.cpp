#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/net/http/Url.h"

using namespace Varnis;
using Http::Url;

TEST(Url, TakesAddressesApart) {
    const struct {
        std::string_view text;
        std::string_view whole;
        std::string_view host;
        std::int32_t port;
        std::string_view path;
        std::string_view query;
    } cases[] = {
        {"http://h", "http://h/", "h", 80, "/", ""},
        {" HTTPS://Host.org:443?a=b#part ", "https://Host.org/?a=b", "Host.org", 443, "/", "?a=b"},
        {"http://me:secret@h:8080/a\\b/./c/../d/..", "http://h:8080/a/b/", "h", 8080, "/a/b/", ""},
        {"http://h/../../a//b/.", "http://h/a//b/", "h", 80, "/a//b/", ""},
        {"http://[::1]:81/", "http://[::1]:81/", "::1", 81, "/", ""},
        {"ftp://h/x", "ftp://h/x", "h", 0, "/x", ""},
        {"http://h/我 1.bin?q=\"é\"", "http://h/%E6%88%91%201.bin?q=%22%C3%A9%22", "h", 80,
         "/%E6%88%91%201.bin", "?q=%22%C3%A9%22"},
        {"http://h/a%20b%2Fc/100%/%zz?x=/../?", "http://h/a%20b%2Fc/100%25/%25zz?x=/../?", "h", 80,
         "/a%20b%2Fc/100%25/%25zz", "?x=/../?"},
        {"http://h/a\r\nHost: evil", "http://h/a%0D%0AHost:%20evil", "h", 80, "/a%0D%0AHost:%20evil", ""},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text);
        const Url url(test.text);
        EXPECT_EQ(url.ToString(), test.whole);
        EXPECT_EQ(url.Host(), test.host);
        EXPECT_EQ(url.Port(), test.port);
        EXPECT_EQ(url.Path(), test.path);
        EXPECT_EQ(url.Query(), test.query);
        EXPECT_EQ(Url(url.ToString()).ToString(), test.whole);
    }
    EXPECT_EQ(Url("http://h:81/a?key=secret").WithoutQuery(), "http://h:81/a");
}

TEST(Url, FollowsLinks) {
    const Url page("https://h:81/a/b?c#d");
    const struct {
        std::string_view link;
        std::string_view whole;
    } cases[] = {
        {"http://other/x", "http://other/x"},
        {"//other/x", "https://other/x"},
        {"/x?to=http://other/", "https://h:81/x?to=http://other/"},
        {" x ", "https://h:81/a/x"},
        {"../x/#part", "https://h:81/x/"},
        {"?x", "https://h:81/a/b?x"},
        {"#part", "https://h:81/a/b?c"},
    };
    for (const auto& test : cases) EXPECT_EQ(page.Follow(test.link).ToString(), test.whole) << test.link;
    EXPECT_EQ(Url("http://[::1]/a").Follow("b").ToString(), "http://[::1]/b");
    EXPECT_THROW(page.Follow("//a b/"), FormatException);
}

TEST(Url, RefusesOtherTexts) {
    for (const char* text : {"", "/folder/file", "h/a", "://h", "http:/h", "http://", "http:///a",
                             "http://:80/", "http://h:x/", "http://h:-1/", "http://h:65536/", "http://a b/",
                             "http://[::1/", "http://[::1]x/", "http://[h]/", "http://a\r\nb/"})
        EXPECT_THROW(Url{text}, FormatException) << text;
}
