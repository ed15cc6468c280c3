import os
import time

PATIENCE = int(os.environ.get("JOURNEY_PATIENCE", 40))  # seconds; a busy machine is slow, and nothing waits this long when all is well


def wait_until(condition, what, patience=PATIENCE):
    """Returns the first true answer of the condition. `what` may be a function, asked on failure."""
    deadline = time.monotonic() + patience
    while not (answer := condition()):
        if time.monotonic() > deadline:
            raise AssertionError(f"waited in vain for {what() if callable(what) else what}")
        time.sleep(0.03)
    return answer


def holds_for(seconds, condition, what):
    """For what must not happen."""
    deadline = time.monotonic() + seconds
    while time.monotonic() < deadline:
        assert condition(), f"no longer true: {what}"
        time.sleep(0.05)
