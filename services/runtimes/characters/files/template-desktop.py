"""Starts the character workshop's server with the program that the client names."""
import os
import subprocess
import sys

server = os.path.join(os.path.dirname(os.path.abspath(__file__)), "server", "index.mjs")
command = [os.environ["TOVIK_TEMPLATE_NODE"], server, *sys.argv[1:]]
if os.name == "nt":
    sys.exit(subprocess.call(command, creationflags=subprocess.CREATE_NO_WINDOW))
os.execv(command[0], command)
