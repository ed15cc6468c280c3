from .journey import *
from .waiting import holds_for, wait_until
