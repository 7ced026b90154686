// The errors that misuse and corrupt data raise. Callers catch Error, log its class name and message, and go on
// where the game can; what nobody catches ends in the restart popup.
#pragma once

#include <stdexcept>
#include <string>

namespace QuenCore {

class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    // Reaches logs and error reports: spelt the same on every build.
    virtual const char* className() const noexcept { return "Error"; }
    // What the error says of itself in a log line: "RangeError: index 6 of 6".
    std::string text() const { return std::string(className()) + ": " + what(); }
};

#define QUEN_ERROR(Name, Base)                                                                                         \
    class Name : public Base {                                                                                         \
    public:                                                                                                            \
        using Base::Base;                                                                                              \
        const char* className() const noexcept override { return #Name; }                                              \
    }

QUEN_ERROR(ArgumentError, Error);         // a missing or impossible argument
QUEN_ERROR(RangeError, ArgumentError);    // an index, date or number outside what is allowed
QUEN_ERROR(IndexError, Error);            // taking from an empty container
QUEN_ERROR(CastError, Error);             // a value of another kind than asked for
QUEN_ERROR(OverflowError, Error);         // a number that the wanted kind can't hold
QUEN_ERROR(FormatError, Error);           // text that doesn't parse
QUEN_ERROR(KeyNotFoundError, Error);      // a missing key where one is needed
QUEN_ERROR(InvalidOperationError, Error); // the wrong moment: a container changed while it is walked, say
QUEN_ERROR(DivideByZeroError, Error);
QUEN_ERROR(NullReferenceError, Error);
QUEN_ERROR(InvocationError, Error); // a callback's parameters don't fit what it is called with
QUEN_ERROR(EndOfDataError, Error);  // a stream or file that is too short
QUEN_ERROR(IOError, Error);         // a file that can't be read or written; "Disk full" is in the text of that

} // namespace QuenCore
