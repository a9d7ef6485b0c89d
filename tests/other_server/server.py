"""A game server that shares no code with the client, for log_in.py. It says what docs/server.md asks for, in every
form that a frame may have, mixed with fields and messages from a later version."""
import gzip
import itertools
import struct
import time
import zlib
from http import HTTPStatus

import xxhash
from google.protobuf import descriptor_database, descriptor_pb2, descriptor_pool, json_format, message_factory
from websockets.legacy.server import serve  # the way that Debian 12 has, too

SALT, SEED = "stand-in-server-salt-of-32-chars", 20200620  # of res/settings.txt

# Commands.
LOG_IN_AT_GATE, LOG_IN, LOGIN_SNAPSHOT = 9999, 10000, 20000
ASK_FOR_ENERGY, ASK_FOR_CRUSADE_ENERGY = 20501, 20502  # when the next point of it should have come
CONFIRM_UPGRADES = 280002  # asks whether buildings are ready

MAIN_HALL = {"buildingType": 1, "index": 1}
LEVEL, BUILD_QUEUES, SILVER, IRON, WOOD, STONES, FOOD, GOLD = 110, 126, 201, 202, 203, 204, 205, 206  # attributes
SNAPSHOT = {
    "rs": 0,
    "actorInfo": {
        "name": "曹操", "playerId": "7000001", "iconId": 101, "worldTileX": 101, "worldTileY": 100,
        "attrInfos": [{"typeid": kind, "value": value} for kind, value in
                      {LEVEL: 30, BUILD_QUEUES: 2, SILVER: 90000, IRON: 90000, WOOD: 90000, STONES: 90000, FOOD: 90000,
                       GOLD: 999}.items()]},
    "itemList": [{"typeid": 2048, "num": 3}],
    "buildingInfos": [{**MAIN_HALL, "level": 3, "levelTime": 3}, {"buildingType": 9, "index": 2, "level": 1}],
}
FRAME_HEAD, QUESTION_HEAD = struct.Struct(">IIB"), struct.Struct(">IBI")
# Fields 1999, 1998 and 1997, which only a later version knows.
LATER_FIELDS = b"\xfa\x7c\x05hello" + b"\xf0\x7c\x07" + b"\xed\x7c\x01\x02\x03\x04"


class Schemas:
    """The message types of descriptor files."""

    def __init__(self, files):
        database = descriptor_database.DescriptorDatabase()
        for file in files:
            database.Add(file)
        self.pool = descriptor_pool.DescriptorPool(database)
        self.factory = message_factory.MessageFactory(self.pool)

    def new_message(self, module, command, way):
        """`way` is C2S or S2C, to the server or to the client."""
        return self.factory.GetPrototype(self.pool.FindMessageTypeByName(f"M{module}.M{command}.{way}"))()


class Server:
    def __init__(self, schemas):
        self.schemas = schemas
        self.asked = []  # pairs of a command and its question
        self.ended_links = 0
        # The first byte tells whether the rest is compressed. Each frame takes the next form.
        self.forms = itertools.cycle([lambda body: b"\0" + body, lambda body: b"\1" + zlib.compress(body),
                                      lambda body: b"\1" + gzip.compress(body)])

    def commands(self):
        return [command for command, _ in self.asked]

    async def start(self):
        """Pages and links share a port, which is returned."""
        self.socket = await serve(self.play, "127.0.0.1", 0, process_request=self.page)
        self.port = self.socket.sockets[0].getsockname()[1]
        return self.port

    async def page(self, path, headers):
        if "Upgrade" in headers:
            return None  # the beginning of a link
        pages = {"Server.GetServerList": f"127.0.0.1,{self.port},1,洛阳,1,7,1700000000", "Function.GetFunctionList": "{}"}
        found = [text for name, text in pages.items() if "service=" + name in path]
        return (HTTPStatus.OK if found else HTTPStatus.NOT_FOUND), [], "".join(found).encode()

    async def play(self, link, path=""):
        try:
            async for frame in link:
                for module, command, question in self.questions_in(frame):
                    self.asked.append((command, question))
                    answer = self.answer(module, command, question)
                    if answer is not None:
                        await link.send(in_pieces(self.frame(module, command, answer)))
        finally:
            self.ended_links += 1

    def questions_in(self, frame):
        total, _stamp, count = FRAME_HEAD.unpack_from(frame)
        assert total == len(frame) - 4  # it doesn't count itself
        at = FRAME_HEAD.size
        for _ in range(count):
            length, module, command = QUESTION_HEAD.unpack_from(frame, at)
            at += QUESTION_HEAD.size
            question = self.schemas.new_message(module, command, "C2S")
            question.ParseFromString(frame[at:at + length])
            at += length
            yield module, command, json_format.MessageToDict(question, preserving_proto_field_name=True)

    def frame(self, module, command, answer):
        """The answer between two messages that the client doesn't know."""
        message = json_format.ParseDict(answer, self.schemas.new_message(module, command, "S2C"),
                                        descriptor_pool=self.schemas.pool)
        unknown_module, unknown_command = (77, 770001, b"\x08\x01"), (28, 289999, b"\x08\x01")
        records = [unknown_module, (module, command, message.SerializeToString() + LATER_FIELDS), unknown_command]
        body = b"".join(struct.pack(">III", len(data), of, number) + data for of, number, data in records)
        return bytes([len(records)]) + next(self.forms)(body)

    def answer(self, module, command, question):
        """None: it says nothing."""
        if command == LOG_IN_AT_GATE:
            sign = xxhash.xxh32_intdigest(f"{question['account']}_{question['areId']}_{SALT}", SEED)
            return {"rs": 0 if int(question["sign"]) == sign else -1}
        if command == LOG_IN:
            return {"rs": 0, "serverTime": int(time.time())}
        if command == LOGIN_SNAPSHOT:
            return SNAPSHOT
        if command in (ASK_FOR_ENERGY, ASK_FOR_CRUSADE_ENERGY):
            return {"rs": 0, "energyRefTime": 1800}
        if command == CONFIRM_UPGRADES:
            return {"buildingShortInfos": [{**MAIN_HALL, "rs": 0, "level": 4, "levelTime": 0}]}

        # Whatever else the client asks is granted.
        try:
            known = self.schemas.new_message(module, command, "S2C").DESCRIPTOR.fields_by_name
        except KeyError:
            return None
        return {name: value for name, value in {"rs": 0, "serverTime": int(time.time())}.items() if name in known}


async def in_pieces(frame):
    for at in range(0, len(frame), 100):
        yield frame[at:at + 100]


def with_other_numbers(file):
    """The same schema as another server would have written it."""
    def renumber(types):
        for message_type in types:
            for field in message_type.field:
                field.number = 2 * field.number + 3
            renumber(message_type.nested_type)
    renumber(file.message_type)
    return file


def read_schemas(path):
    return descriptor_pb2.FileDescriptorSet.FromString(path.read_bytes()).file
