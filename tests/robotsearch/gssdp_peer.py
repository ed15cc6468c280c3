"""Somebody else's SSDP, on loopback.

gssdp_peer.py announce LOCATION   is a root device with that description; says "ready"
gssdp_peer.py browse              prints the description's address of each root device that it finds
"""

import sys
import uuid

import gi

gi.require_version("GSSDP", "1.6")
from gi.repository import Gio, GLib, GSSDP

client = GSSDP.Client.new_full("lo", Gio.InetAddress.new_from_string("127.0.0.1"), 0,
                               GSSDP.UDAVersion.VERSION_1_0)
if sys.argv[1] == "announce":
    peer = GSSDP.ResourceGroup.new(client)
    peer.add_resource_simple("upnp:rootdevice", f"uuid:{uuid.uuid4()}::upnp:rootdevice", sys.argv[2])
    peer.set_message_delay(0)
    peer.set_available(True)
    print("ready", flush=True)
else:
    peer = GSSDP.ResourceBrowser.new(client, "upnp:rootdevice")
    peer.connect("resource-available", lambda _, name, places: print(places[0], flush=True))
    peer.set_mx(1)
    peer.set_active(True)
loop = GLib.MainLoop()
GLib.timeout_add_seconds(20, loop.quit)
loop.run()
