#include "framework/net/http/Url.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis::Http {

namespace {

constexpr std::string_view kLettersAndDigits =
    "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

bool IsMadeOf(std::string_view text, std::string_view others) {
    return !text.empty() && std::ranges::all_of(text, [&](char letter) {
        return kLettersAndDigits.find(letter) != std::string_view::npos ||
               others.find(letter) != std::string_view::npos;
    });
}

std::int32_t UsualPort(std::string_view scheme) {
    return scheme == "http" ? 80 : scheme == "https" ? 443 : 0;
}

std::string Escape(std::string_view text) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string escaped;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::string_view letter = text.substr(i, 1);
        const std::string_view code = text.substr(i + 1, 2);
        const bool isEscape = letter == "%" && code.size() == 2 &&
                              code.find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
        if (isEscape || IsMadeOf(letter, "-._~!$&'()*+,;=:@/?")) {
            escaped += letter;
        } else {
            const auto byte = static_cast<unsigned char>(letter.front());
            escaped += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
        }
    }
    return escaped;
}

// Returns the position of the "://" after the scheme, or npos if there is none.
std::size_t EndOfScheme(std::string_view text) {
    const std::size_t colon = text.find("://");
    return IsMadeOf(text.substr(0, colon), "+-.") ? colon : std::string_view::npos;
}

// "/a/./b/../c" is "/a/c".
std::string WithoutDots(std::string_view path) {
    std::string result;
    while (!path.empty()) {
        const std::size_t end = std::min(path.find('/', 1), path.size());
        const std::string_view step = path.substr(0, end);
        path.remove_prefix(end);
        const bool isUp = step == "/..";
        if (isUp) result.erase(std::min(result.rfind('/'), result.size()));
        if (!isUp && step != "/.") {
            result += step;
        } else if (path.empty()) {
            result += '/';
        }
    }
    return result;
}

}  // namespace

Url::Url(std::string_view text) {
    text = CUtils::Trim(text);
    text = text.substr(0, text.find('#'));
    const std::size_t colon = EndOfScheme(text);
    if (colon == std::string_view::npos)
        throw FormatException("This is no whole address: " + std::string(text.substr(0, text.find('?'))));
    scheme_ = ToLower(text.substr(0, colon));
    text.remove_prefix(colon + 3);

    const std::size_t query = std::min(text.find('?'), text.size());
    query_ = Escape(text.substr(query));
    std::string place(text.substr(0, query));
    std::ranges::replace(place, '\\', '/');
    const std::size_t path = std::min(place.find('/'), place.size());
    path_ = path < place.size() ? Escape(WithoutDots(std::string_view(place).substr(path))) : "/";
    ReadAuthority(std::string_view(place).substr(0, path));
}

Url Url::Follow(std::string_view link) const {
    link = CUtils::Trim(link);
    link = link.substr(0, link.find('#'));
    if (EndOfScheme(link) != std::string_view::npos) return Url(link);
    if (link.empty()) return *this;
    std::string start = scheme_ + ":";
    if (!link.starts_with("//")) start += "//" + HostText();
    if (link.front() == '?') start += path_;
    if (link.front() != '?' && link.front() != '/') start += path_.substr(0, path_.rfind('/') + 1);
    return Url(start + std::string(link));
}

void Url::ReadAuthority(std::string_view authority) {
    if (const std::size_t at = authority.rfind('@'); at != std::string_view::npos)
        authority.remove_prefix(at + 1);
    const bool isBracketed = authority.starts_with('[');
    const std::size_t end =
        isBracketed ? authority.find(']') : std::min(authority.find(':'), authority.size());
    const bool hasEnd = end != std::string_view::npos;
    host_ = authority.substr(isBracketed, hasEnd ? end - isBracketed : 0);
    std::string_view port = hasEnd ? authority.substr(end + isBracketed) : "";
    // Only IPv6 addresses stand in brackets.
    const bool isHost = IsMadeOf(host_, isBracketed ? ":.%" : "-._") &&
                        isBracketed == (host_.find(':') != std::string::npos) &&
                        (port.empty() || port.front() == ':');
    port.remove_prefix(std::min<std::size_t>(port.size(), 1));
    port_ = UsualPort(scheme_);
    const bool isPort = port.empty() || TryParseNumber(port, port_);
    if (!isHost || !isPort || port_ < 0 || port_ > 0xFFFF)
        throw FormatException("This is no host with its port: " + std::string(authority));
}

std::string Url::HostText() const {
    const std::string host = host_.find(':') == std::string::npos ? host_ : "[" + host_ + "]";
    return port_ == UsualPort(scheme_) ? host : host + ":" + std::to_string(port_);
}

std::string Url::WithoutQuery() const {
    return scheme_ + "://" + HostText() + path_;
}

}  // namespace Varnis::Http
