#!/usr/bin/python3
"""An FTP server.

ftp_server.py FOLDER LOGIN PASSWORD   prints its port
"""
import sys

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer

FOLDER, LOGIN, PASSWORD = sys.argv[1:]

FTPHandler.authorizer = DummyAuthorizer()
FTPHandler.authorizer.add_user(LOGIN, PASSWORD, FOLDER, perm="elradfmwMT")
FTPHandler.auth_failed_timeout = 0
server = FTPServer(("127.0.0.1", 0), FTPHandler)
print(server.socket.getsockname()[1], flush=True)
server.serve_forever()
