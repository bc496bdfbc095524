"""How an engine is called: a subcommand with options, JSON on standard input, one JSON object as the answer."""
import errno
import json
import os
import sys

os.environ.setdefault("OPENBLAS_NUM_THREADS", "1")  # starting threads takes longer than most sounds

from audiofile import Refused  # noqa: E402


def options(words):
    """`--name value` pairs; a name may come several times."""
    found = {}
    for name, value in zip(words[::2], words[1::2]):
        found.setdefault(name.removeprefix("--"), []).append(value)
    return found


def one(found, name):
    if name not in found:
        raise Refused("缺少参数 --" + name)
    return found[name][-1]


def seed_of(value):
    try:
        return int(float(value)) & 0x7FFFFFFF
    except (TypeError, ValueError, OverflowError):
        return 0


def read_input():
    try:
        return json.loads(sys.stdin.buffer.read().decode("utf-8"))
    except ValueError as error:
        raise Refused("引擎收到的内容不是有效的 JSON") from error


def run(commands):
    """Runs the subcommand named first. The process ends at once afterwards: there is nothing to tidy up."""
    code, complaint = 1, ""
    try:
        work = commands.get(sys.argv[1] if len(sys.argv) > 1 else "")
        if work is None:
            raise Refused("未知的引擎命令，可用：" + "、".join(commands))
        answer = work(options(sys.argv[2:]))
        sys.stdout.write(json.dumps(answer, ensure_ascii=False, separators=(",", ":"), allow_nan=False))
        sys.stdout.flush()
        code = 0
    except Refused as error:
        complaint = str(error)
    except MemoryError:
        complaint = "内存不足，无法处理这段音频"
    except OSError as error:
        # The client has words for what a full disk or a missing right is called everywhere.
        complaint = errno.errorcode.get(error.errno) or "文件读写失败：" + str(error)
    except Exception as error:  # the user reads it: a trace would say nothing to them
        complaint = f"音频引擎出错：{type(error).__name__} {error}"
    if complaint:
        sys.stderr.write(json.dumps({"error": complaint}, ensure_ascii=False))
        sys.stderr.flush()
    os._exit(code)
