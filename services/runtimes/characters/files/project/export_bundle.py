"""Packs a character into a Godot 4 project and a player that opens without a server."""
import base64
import io
import json
import mimetypes
import os
import tempfile
import zipfile


def build_bundle(project, role, record, contract, convert, weapon, part_adjustments, custom_actions):
    """Answers the bytes of the bundle.

    `role` holds the character's files that `record["files"]` names; `convert` runs the project's engine.
    """
    if record.get("review") != "user_confirmed":
        raise ValueError("角色外观尚未确认")
    changes = {"weapon": weapon, "partAdjustments": part_adjustments, "customActions": custom_actions}
    rig = os.path.join(role, contract["rig"])
    with tempfile.TemporaryDirectory() as folder:
        mapping = os.path.join(folder, "mapping.json")
        with open(mapping, "w", encoding="utf-8") as target:
            json.dump({**changes, "images": contract["images"]}, target)
        figure = convert("bake", rig, mapping)

    packet = {"name": record.get("name"), "rig": contract["rig"], "base": "", "contract": contract, **changes}
    # Godot also numbers pictures by their project's name: of two characters in one game, equal ones would clash.
    title = f"config/name={json.dumps(packet['name'] or 'Character', ensure_ascii=False)}"
    packet["embedded"] = {name: data_address(os.path.join(role, name)) for name in record["files"]}

    output = io.BytesIO()
    with zipfile.ZipFile(output, "w", zipfile.ZIP_DEFLATED) as bundle:
        scenes = os.path.join(project, "godot")
        for name in sorted(os.listdir(scenes)):
            with open(os.path.join(scenes, name), encoding="utf-8") as source:
                bundle.writestr(f"godot/{name}", source.read().replace('config/name="Character"', title))
        bundle.writestr("godot/character.json", figure)
        for name in record["files"]:
            if name.endswith(".png"):
                bundle.write(os.path.join(role, name), f"godot/{name}")
        bundle.write(os.path.join(project, "vendor/spine-core.js"), "vendor/spine-core.js")
        bundle.write(os.path.join(project, "vendor/SPINE-LICENSE.txt"), "vendor/SPINE-LICENSE.txt")
        bundle.write(os.path.join(project, "web/offline-player.js"), "offline-player.js")
        bundle.writestr("preview-data.js", f"globalThis.TOVIK_EXPORT_PACKET = {json.dumps(packet, ensure_ascii=False)};\n")
    return output.getvalue()


def data_address(file):
    with open(file, "rb") as source:
        content = base64.b64encode(source.read()).decode("ascii")
    return f"data:{mimetypes.guess_type(file)[0] or 'application/octet-stream'};base64,{content}"
