#pragma once

#include <exception>
#include <string>

// What a failing call says.
std::string ErrorOf(auto call) {
    try {
        call();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "no error";
}
