#!/usr/bin/python3 -Es
"""log_in.py CLIENT SCHEMAS RESOURCES: the client comes to its city on a server that shares no code with it. A
building is finished there, and after a minute the player is still in it."""
import asyncio
import os
import signal
import subprocess
import sys
import tempfile
import time
from pathlib import Path

from google.protobuf import descriptor_pb2

sys.dont_write_bytecode = True  # the project's folder stays as it is
import server

client, schemas, resources = (Path(argument).resolve() for argument in sys.argv[1:])
LONGEST = 300  # seconds that the whole test may take
STAYS = 60  # seconds that the player has to stay in his city


def install(game, files, port):
    """Puts the client into a folder of its own, with the server's address and its schemas."""
    (game / "res/proto").mkdir(parents=True)
    os.link(client, game / "client")
    for entry in resources.iterdir():
        if entry.name not in ("proto", "settings.txt"):
            (game / "res" / entry.name).symlink_to(entry)
    (game / "res/settings.txt").write_text((resources / "settings.txt").read_text().replace(":7600", f":{port}"))
    for file in files:
        (game / "res/proto" / Path(file.name).with_suffix(".pb").name).write_bytes(
            descriptor_pb2.FileDescriptorSet(file=[file]).SerializeToString())


async def log_in(data):
    files = [server.with_other_numbers(file) for path in schemas.glob("*.pb") for file in server.read_schemas(path)]
    other = server.Server(server.Schemas(files))
    install(data / "game", files, await other.start())
    (data / "settings.store").write_text("LisAutoLogin\t1\nLlastLoginAccount\tplayer\nLlastLoginServer\t7\n")

    def log():
        return "".join(path.read_text(errors="replace") for path in data.glob("*.*") if path.name != "settings.store")

    def is_in_city():
        return "模块已打开:MainSceneModule" in log() and server.CONFIRM_UPGRADES in other.commands()

    # Whatever ends this test, the client doesn't outlive it for long.
    command = ["timeout", "--kill-after=1", str(LONGEST), data / "game/client"]
    surroundings = {**os.environ, "CLIENT_DATA": str(data), "SDL_VIDEODRIVER": "offscreen", "SDL_AUDIODRIVER": "dummy"}
    with open(data / "client.txt", "w") as output:
        process = subprocess.Popen(command, env=surroundings, stdout=output, stderr=output)

    def is_running():
        return process.poll() is None

    try:
        while is_running() and not is_in_city():
            await asyncio.sleep(0.5)
        arrival = time.monotonic()
        while is_running() and time.monotonic() < arrival + STAYS:
            await asyncio.sleep(0.5)
        is_well = is_running() and "FAULT" not in log() and other.ended_links == 0
    finally:
        process.terminate()
        process.wait()

    if not is_well:
        print(log()[-5000:], *other.asked, sep="\n")
        sys.exit("The client has not come to its city, or not stayed there, on the server of another make.")


signal.signal(signal.SIGTERM, lambda *_: sys.exit("The test was ended."))
with tempfile.TemporaryDirectory(dir=client.parent) as folder:
    asyncio.run(log_in(Path(folder)))
