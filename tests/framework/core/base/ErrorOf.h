#pragma once

#include <exception>
#include <string>

// Returns the message of the error that `call` throws, or "no error".
std::string ErrorOf(auto call) {
    try {
        call();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "no error";
}
