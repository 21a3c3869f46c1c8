"""Drives the real game in a real window with mouse and keyboard. The test agent only says what is on the screen."""
import contextlib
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
PORT = 20880
PATIENCE_SECONDS = 40
GLANCE_SECONDS = 0.1


class Stuck(Exception):
    pass


def until(what, look):
    """The first thing that `look` finds."""
    deadline = time.monotonic() + PATIENCE_SECONDS
    while not (found := look()):
        if time.monotonic() > deadline:
            raise Stuck(f"waited in vain for {what}")
        time.sleep(GLANCE_SECONDS)
    return found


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
        address = "127." + ".".join(str(random.randint(2, 254)) for _ in range(3))
        self.env = dict(os.environ, ZURIV_HOME=str(self.home), ZURIV_BASE_URL=f"http://{address}:{PORT}",
                        ZURIV_RECORD_HOST=address, SDL_VIDEODRIVER="x11", SDL_AUDIODRIVER="dummy")
        self.log = self.enter_context(open(results / "log.txt", "w"))
        self.env["DISPLAY"] = ":" + self.serve("Xvfb", "-displayfd", 1, "-noreset", "-screen", 0, "800x1000x24")[1]
        self.server, _ = self.serve(programs / "zuriv_server", "--address", address, "--port", PORT, "--seed", 1)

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
        line = self.machine.enter_context(socket.socket(socket.AF_UNIX))
        until("the game to start", lambda: line.connect_ex(str(path)) == 0)
        line.settimeout(PATIENCE_SECONDS)
        self.agent = line.makefile("rw", encoding="utf-8")
        self.window = self.machine.run("xdotool", "search", "--sync", "--onlyvisible", "--name", "^zuriv$")

    def look(self):
        """Sets `scene` and `things`. The game answers between two frames."""
        print(json.dumps({"id": 1, "type": 1, "name": "GetScreen"}), file=self.agent, flush=True)
        answer = self.agent.readline()
        if not answer:
            raise Stuck("the game has ended")
        screen = json.loads(json.loads(answer)["reply"])[0]["result"]
        self.scene = screen["message"]
        things = map(json.loads, screen["list"])
        self.things = [t for t in things if 0 <= middle(t)[0] < WIDTH and 0 <= middle(t)[1] < HEIGHT]

    def find(self, name):
        """The place of the topmost caption, control or crossing of that name."""
        self.look()
        return next((middle(thing) for thing in reversed(self.things) if thing["name"] == name), None)

    def see(self, name):
        """Its place, once it has stopped moving."""
        return until(f'"{name}"', lambda: (place := self.find(name)) == self.find(name) == self.find(name) and place)

    def read(self, words):
        until(f'the words "{words}"', lambda: self.look() or any(words in t["name"] for t in self.things))

    def reach(self, scene):
        until(scene, lambda: self.look() or self.scene == scene)

    def click(self, *names):
        for name in names:
            self.machine.run("xdotool", "mousemove", "--window", self.window, *self.see(name), "click", 1)

    def play(self, crossing):
        self.see("Your turn: touch the board")
        self.click(crossing, "Place the stone")
        until("the stone to be placed", lambda: not self.find("Place the stone"))

    def type(self, text):
        self.machine.run("xdotool", "type", text)

    def press(self, *keys):
        self.machine.run("xdotool", "key", *keys)

    def picture(self, name):
        self.steps += 1
        path = self.machine.results / f"{self.steps:02}-{name}.png"
        self.machine.run("import", "-silent", "-window", self.window, path)
        print(os.path.relpath(path), flush=True)
