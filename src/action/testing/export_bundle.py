"""A small character runtime for tests: builds the bundle that a skill's package rests on."""

import io
import json
import zipfile
from pathlib import Path

PROJECT = """config_version=5

[application]

config/name="Character"
config/features=PackedStringArray("4.3")

[rendering]

renderer/rendering_method="gl_compatibility"
"""


def build_bundle(project, role, record, contract, convert, weapon, part_adjustments, custom_actions):
    assert record["review"] == "user_confirmed" and len(contract["allActions"]) >= len(contract["actions"])
    assert part_adjustments == {} and weapon is None and custom_actions["actions"]
    converted = convert("convert", Path(role) / "rig.json", "mapping.json").decode()
    packet = json.dumps({"name": record["name"], "contract": contract, "base": "", "rig": "rig.json"})
    target = io.BytesIO()
    with zipfile.ZipFile(target, "w", zipfile.ZIP_DEFLATED) as bundle:
        bundle.writestr("godot/project.godot", PROJECT)
        bundle.write(Path(project) / "character.gd", "godot/character.gd")
        bundle.writestr("godot/rig.txt", converted)
        bundle.writestr("vendor/spine-core.js", "")
        bundle.writestr("preview-data.js", f"const TOVIK_EXPORT_PACKET = {packet};")
        player = (Path(project) / "web/player.js").read_text("utf-8").replace("export class Player", "class TovikExportPlayer")
        bundle.writestr("offline-player.js", player)
    return target.getvalue()
