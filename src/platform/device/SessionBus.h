// The message bus of the player's session, on which the desktop's own programs talk.
#pragma once

#include <dbus/dbus.h>

#include <cstdlib>
#include <memory>

namespace device {

struct BusError : DBusError {
    BusError() { dbus_error_init(this); }
    ~BusError() { dbus_error_free(this); }
};

struct CloseBus {
    void operator()(DBusConnection* bus) const {
        dbus_connection_close(bus);
        dbus_connection_unref(bus);
    }
};
using SessionBus = std::unique_ptr<DBusConnection, CloseBus>;

// Null without a session: the library would start one.
inline SessionBus openSessionBus() {
    if (!std::getenv("DBUS_SESSION_BUS_ADDRESS")) return nullptr;
    BusError error;
    SessionBus bus(dbus_bus_get_private(DBUS_BUS_SESSION, &error));
    if (bus) dbus_connection_set_exit_on_disconnect(bus.get(), false);
    return bus;
}

} // namespace device
