"""Drives the real game in a real window with mouse and keyboard. The test agent only says what is on the screen."""
import contextlib
import itertools
import json
import os
import random
import socket
import subprocess
import tempfile
import time
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
WIDTH, HEIGHT = 480, 880
PATIENCE_SECONDS = 60
GLANCE_SECONDS = 0.1
FADE_SECONDS = 0.4
GLANCES_BETWEEN_TRIES = 20  # a glance is a frame at least, however slow the machine
LEFT_BUTTON, WHEEL_DOWN = 1, 5
YOUR_TURN, PLACE = "Your turn: touch the board", "Place the stone"


class Stuck(Exception):
    pass


class Ended(Stuck):
    pass


def until(what, look, try_again=None):
    """The first thing that `look` finds.

    A popup that is still opening, or a passing notice, may swallow a click or a key. Where a person would then try
    again, so does this.
    """
    deadline = time.monotonic() + PATIENCE_SECONDS
    for glances in itertools.count(1):
        if found := look():
            return found
        if time.monotonic() > deadline:
            raise Stuck(f"waited in vain for {what}")
        if try_again and glances % GLANCES_BETWEEN_TRIES == 0:
            try_again()
        time.sleep(GLANCE_SECONDS)


def middle(thing):
    left, top, width, height = thing["rect"]
    return round((left + width / 2) * WIDTH), round((top + height / 2) * HEIGHT)


class Machine(contextlib.ExitStack):
    """A display, a player's folder and a practice server that nobody else uses."""

    def open(self, programs, results):
        """The pictures and the programs' log go to the folder `results`."""
        self.programs = programs
        self.results = results
        self.home = Path(self.enter_context(tempfile.TemporaryDirectory()))
        self.address = "127." + ".".join(str(random.randint(2, 254)) for _ in range(3))
        self.env = dict(os.environ, ZURIV_HOME=str(self.home), ZURIV_RECORD_HOST=self.address,
                        SDL_VIDEODRIVER="x11", SDL_AUDIODRIVER="dummy", GALLIUM_DRIVER="",
                        MESA_LOADER_DRIVER_OVERRIDE="")
        for name in ("LIBGL_ALWAYS_INDIRECT", "LD_PRELOAD", "LD_LIBRARY_PATH"):  # for other displays and programs
            self.env.pop(name, None)
        self.log = self.enter_context(open(results / "log.txt", "w"))
        self.env["DISPLAY"] = ":" + self.serve("Xvfb", "-displayfd", 1, "-noreset", "-screen", 0, "800x1000x24")[1]
        self.start_server()

    def start_server(self):
        self.server, ready = self.serve(self.programs / "zuriv_server", "--address", self.address,
                                        "--database", self.home / "server.sqlite", "--seed", 1, "--invites", "no")
        self.env["ZURIV_BASE_URL"] = ready.split()[-1]

    def start(self, *command, output=None):
        process = subprocess.Popen(map(str, command), env=self.env, stdout=output or self.log, stderr=self.log)
        self.callback(self.stop, process)
        return process

    def serve(self, *command):
        """Starts a program whose first line says that it is ready, and gives the process and that line."""
        process = self.start(*command, output=subprocess.PIPE)
        line = process.stdout.readline()
        if not line:
            raise Stuck(f"{command[0]} did not start")
        return process, line.decode().strip()

    @staticmethod
    def stop(process):
        process.terminate()
        try:
            process.wait(PATIENCE_SECONDS)
        except subprocess.TimeoutExpired:
            process.kill()

    def run(self, *command):
        return subprocess.check_output(map(str, command), env=self.env, timeout=PATIENCE_SECONDS, text=True).strip()


class Player:
    def __init__(self, machine):
        self.machine = machine
        self.steps = 0

    def launch(self):
        path = self.machine.home / "agent"
        self.game = self.machine.start(self.machine.programs / "zuriv", "--size", f"{WIDTH}x{HEIGHT}",
                                       "--agent", path)
        self.agent = self.machine.enter_context(socket.socket(socket.AF_UNIX))
        until("the game to start", lambda: self.agent.connect_ex(str(path)) == 0)
        self.agent.settimeout(PATIENCE_SECONDS)
        self.answers = self.agent.makefile(encoding="utf-8")
        self.window = self.machine.run("xdotool", "search", "--sync", "--onlyvisible", "--name", "^zuriv$")

    def look(self):
        """Sets `scene` and `things`. The game answers between two frames."""
        answer = None
        with contextlib.suppress(ConnectionError):
            self.agent.sendall(b'{"id": 1, "type": 1, "name": "GetScreen"}\n')
            answer = self.answers.readline()
        if not answer:
            raise Ended("the game has ended")
        screen = json.loads(json.loads(answer)["reply"])[0]["result"]
        self.scene = screen["message"]
        things = map(json.loads, screen["list"])
        self.things = [t for t in things if 0 <= middle(t)[0] < WIDTH and 0 <= middle(t)[1] < HEIGHT]

    def find(self, name):
        """The place of the caption, control or crossing of that name; of several, the highest on the screen."""
        self.look()
        places = (middle(thing) for thing in self.things if thing["name"] == name)
        return min(places, key=lambda place: place[1], default=None)

    def at_rest(self, name):
        """Its place, if it is there and has stopped moving."""
        place = self.find(name)
        return place if place and place == self.find(name) == self.find(name) else None

    def shows(self, words):
        """Whether a name or a text on the screen holds these words."""
        self.look()
        return any(words in thing["name"] for thing in self.things)

    def names_of(self, kind):
        self.look()
        return {thing["name"] for thing in self.things if thing["kind"] == kind}

    def see(self, name):
        return until(f'"{name}"', lambda: self.at_rest(name))

    def read(self, words):
        until(f'the words "{words}"', lambda: self.shows(words))

    def reach(self, scene):
        until(scene, lambda: self.look() or self.scene == scene)

    def click(self, *names, to_read=None):
        """Clicks one after the other, each until the next is there, and the last until `to_read` is."""
        for name, following in zip(names, names[1:]):
            self.insist(name, f'"{following}"', lambda: self.find(following))
        self.insist(names[-1], f'the words "{to_read}"', lambda: not to_read or self.shows(to_read))

    def insist(self, name, what, has_worked):
        """Clicks the thing when it is there, and waits for what that should bring."""
        self.mouse(self.see(name), LEFT_BUTTON)
        until(f'{what} after "{name}"', has_worked, try_again=lambda: self.click_if_there(name))

    def click_if_there(self, name, button=LEFT_BUTTON):
        if place := self.at_rest(name):
            self.mouse(place, button)

    def mouse(self, place, button):
        self.machine.run("xdotool", "mousemove", "--window", self.window, *place, "click", button)

    def play(self, *crossings):
        """Waits for the turn, and plays on the first of these that is empty."""
        self.see(YOUR_TURN)
        empty = self.names_of("crossing")
        self.click(next(crossing for crossing in crossings if crossing in empty), to_read=PLACE)
        self.insist(PLACE, "the stone", lambda: not self.find(PLACE))

    def colour_at(self, place):
        """Red, green and blue, from 0 to 1."""
        text = self.machine.run("import", "-silent", "-window", self.window, "-crop", "1x1+%d+%d" % place,
                                "-format", "%[fx:r] %[fx:g] %[fx:b]", "info:")
        return map(float, text.split())

    def write(self, field, text):
        """Clicks into an empty field, and types once the field has the keyboard."""
        self.insist(field, "the keyboard", lambda: self.names_of("typing"))
        self.type(text)

    def quit(self, button):
        """Clicks the button that ends the game, and waits for a good end."""
        with contextlib.suppress(Ended):
            self.insist(button, "the end", self.look)
        if status := self.game.wait(PATIENCE_SECONDS):
            raise Stuck(f"the game ended with status {status}")

    def type(self, text):
        self.machine.run("xdotool", "type", text)

    def press(self, *keys):
        self.machine.run("xdotool", "key", *keys)

    def picture(self, name):
        time.sleep(FADE_SECONDS)  # a popup answers while it is still fading in
        self.steps += 1
        path = self.machine.results / f"{self.steps:02}-{name}.png"
        self.machine.run("import", "-silent", "-window", self.window, path)
        print(os.path.relpath(path), flush=True)
