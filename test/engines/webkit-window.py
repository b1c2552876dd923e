#!/usr/bin/python3
"""A bare window of Debian's WebKit, for WebKitWebDriver. The frame of the tests has its place in it."""
import sys

import gi

gi.require_version("Gtk", "3.0")
gi.require_version("WebKit2", "4.1")
from gi.repository import Gdk, GLib, Gtk, WebKit2

WIDTH, HEIGHT = 1280, 1000
context = WebKit2.WebContext.new_with_website_data_manager(WebKit2.WebsiteDataManager.new_ephemeral())
context.set_automation_allowed("--automation" in sys.argv)


def focus(window):
    """Without a window manager, nobody else tells a window that it has the focus."""
    event = Gdk.Event.new(Gdk.EventType.FOCUS_CHANGE)
    event.focus_change.window = window.get_window()
    setattr(event.focus_change, "in_" if hasattr(event.focus_change, "in_") else "in", 1)
    window.get_child().grab_focus()
    window.emit("focus-in-event", event)
    return False


def open_view():
    settings = WebKit2.Settings()
    # Without a graphics card, the other ways of drawing are many times slower.
    settings.set_hardware_acceleration_policy(WebKit2.HardwareAccelerationPolicy.NEVER)
    settings.set_javascript_can_access_clipboard(True)
    settings.set_media_playback_requires_user_gesture(False)
    view = WebKit2.WebView(web_context=context, is_controlled_by_automation=True, settings=settings)
    window = Gtk.Window()
    window.set_default_size(WIDTH, HEIGHT)
    window.add(view)
    window.show_all()
    GLib.timeout_add(30, focus, window)
    view.connect("close", lambda _: window.destroy())
    return view


def started(_, session):
    info = WebKit2.ApplicationInfo()
    info.set_name("safari")
    session.set_application_info(info)
    session.connect("create-web-view", lambda _: open_view())


context.connect("automation-started", started)
Gtk.Settings.get_default().set_property("gtk-xft-hinting", 0)  # or texts would be wider than on a phone
Gtk.main()
