"""A real weblog on this machine, for as long as this script runs.

    wordpress.py PACKAGE FOLDER TITLE USER PASSWORD

PACKAGE is the unpacked Debian package, FOLDER an empty one with a short path. Prints the site's
address once it answers.
"""

import ctypes
import getpass
import os
import pathlib
import shutil
import signal
import socket
import subprocess
import sys
import time

CONFIG = """<?php
define('DB_NAME', 'wp');
define('DB_USER', 'root');
define('DB_PASSWORD', '');
define('DB_HOST', 'localhost:%(socket)s');
define('DB_CHARSET', 'utf8mb4');
define('WP_HOME', '%(address)s');
define('WP_SITEURL', '%(address)s');
define('WP_HTTP_BLOCK_EXTERNAL', true);
define('DISABLE_WP_CRON', true);
$table_prefix = 'wp_';
if (!defined('ABSPATH')) define('ABSPATH', __DIR__ . '/');
require_once ABSPATH . 'wp-settings.php';
"""

INSTALL = """
[, $site, $socket, $title, $user, $password] = $argv;
(new mysqli('localhost', 'root', '', '', 0, $socket))->query('create database wp');
define('WP_INSTALLING', true);
function wp_new_blog_notification() {}
require "$site/wp-load.php";
require "$site/wp-admin/includes/upgrade.php";
wp_install($argv[3], $argv[4], 'owner@example.invalid', false, '', $argv[5]);
"""


def start(command, log):
    """The server ends with this script, however that ends."""
    set_death_signal = 1
    return subprocess.Popen(
        command, stdout=log, stderr=log,
        preexec_fn=lambda: ctypes.CDLL(None).prctl(set_death_signal, signal.SIGKILL))


def wait_for(server, family, address):
    while server.poll() is None:
        with socket.socket(family) as probe:
            if probe.connect_ex(address) == 0:
                return
        time.sleep(0.05)
    sys.exit(f"{server.args[0]} has ended")


def main(package, folder, title, user, password):
    folder = pathlib.Path(folder)
    site, database, db_socket = folder / "site", folder / "db", str(folder / "s")
    log = open(folder / "log", "w")
    shutil.copytree(pathlib.Path(package, "usr/share/wordpress"), site, symlinks=True)
    database.mkdir()
    mariadb = shutil.which("mariadbd", path=os.environ["PATH"] + ":/usr/sbin")
    wait_for(start([mariadb, "--no-defaults", f"--datadir={database}", f"--socket={db_socket}",
                    "--skip-networking", "--skip-grant-tables", f"--user={getpass.getuser()}"], log),
             socket.AF_UNIX, db_socket)

    with socket.socket() as free:
        free.bind(("127.0.0.1", 0))
        endpoint = free.getsockname()
    address = "http://%s:%d" % endpoint
    (site / "wp-config.php").unlink(missing_ok=True)
    (site / "wp-config.php").write_text(CONFIG % {"socket": db_socket, "address": address})
    subprocess.run(["php", "-r", INSTALL, "--", site, db_socket, title, user, password],
                   stdout=log, stderr=log, check=True)

    web = start(["php", "-S", "%s:%d" % endpoint, "-t", site], log)
    wait_for(web, socket.AF_INET, endpoint)
    print(address, flush=True)
    web.wait()


if __name__ == "__main__":
    main(*sys.argv[1:])
