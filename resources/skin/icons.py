"""Icons, drawn on a field of 24 x 24 with round strokes. Attributes set here win over those of the
button that shows the icon; "F" fills with the icon's colour."""

F = 'fill="currentColor" stroke="none"'

ICONS = {
    "play": f'<path d="M8 5.2 L18.6 12 L8 18.8 Z" {F}/>',
    "stop": f'<rect x="6.5" y="6.5" width="11" height="11" rx="1.6" {F}/>',
    "pause": f'<rect x="6.5" y="5.5" width="4" height="13" rx="1.2" {F}/>'
             f'<rect x="13.5" y="5.5" width="4" height="13" rx="1.2" {F}/>',
    "previous": f'<path d="M18 5.6 L8.6 12 L18 18.4 Z" {F}/><path d="M6 6 V18"/>',
    "next": f'<path d="M6 5.6 L15.4 12 L6 18.4 Z" {F}/><path d="M18 6 V18"/>',
    "record": f'<circle cx="12" cy="12" r="5.5" {F}/>',
    "sound": '<path d="M4 9.5 H7.5 L12 5.5 V18.5 L7.5 14.5 H4 Z M15.5 9 A4.2 4.2 0 0 1 15.5 15 '
             'M18 6.5 A8 8 0 0 1 18 17.5"/>',
    "silent": '<path d="M4 9.5 H7.5 L12 5.5 V18.5 L7.5 14.5 H4 Z M16 9.8 L20.4 14.2 M20.4 9.8 L16 14.2"/>',
    "microphone": '<rect x="9" y="3.5" width="6" height="11" rx="3"/>'
                  '<path d="M5.5 11.5 A6.5 6.5 0 0 0 18.5 11.5 M12 18 V20.5"/>',
    "camera": '<path d="M4 8.5 H7.6 L9.2 6 H14.8 L16.4 8.5 H20 V18 H4 Z"/><circle cx="12" cy="13" r="3"/>',
    "film": '<rect x="3.5" y="7" width="11.5" height="10" rx="2"/><path d="M15 11 L20.5 8 V16 L15 13 Z"/>',
    "album": '<rect x="4" y="5" width="16" height="14" rx="2"/><circle cx="9" cy="9.8" r="1.5"/>'
             '<path d="M4.5 17 L9.5 13 L12.5 15.5 L16 11.5 L19.8 15.5"/>',
    "link": '<path d="M9 4 V8 M15 4 V8 M6.5 8 H17.5 V11 A5.5 5.5 0 0 1 6.5 11 Z M12 16.5 V20.5"/>',
    "steer": '<path d="M8 7.5 H16 A4.5 4.5 0 0 1 20.4 11 L21 15.4 A2.2 2.2 0 0 1 17 16.8 L15.5 14.5 H8.5 '
             'L7 16.8 A2.2 2.2 0 0 1 3 15.4 L3.6 11 A4.5 4.5 0 0 1 8 7.5 Z M8 9.8 V12.2 M6.8 11 H9.2"/>'
             f'<circle cx="16" cy="11" r="1.1" {F}/>',
    "free": '<path d="M5 12 A7 7 0 0 1 17.5 7.7 M19 12 A7 7 0 0 1 6.5 16.3 M17.8 4.2 V8 H14 M6.2 19.8 V16 H10"/>',
    "charge": f'<path d="M13 3.5 L6 13.2 H11 L10.4 20.5 L18 10.4 H12.6 Z" {F}/>',
    "settings": '<path d="M4 7 H12 M16 7 H20 M4 12 H6 M10 12 H20 M4 17 H13 M17 17 H20"/>'
                '<circle cx="14" cy="7" r="2"/><circle cx="8" cy="12" r="2"/><circle cx="15" cy="17" r="2"/>',
    "help": '<path d="M8.8 9 A3.3 3.3 0 1 1 13.6 11.8 C12.4 12.5 12 13.1 12 14.4"/>'
            f'<circle cx="12" cy="17.9" r="1.15" {F}/>',
    "minimize": '<path d="M6.5 15.5 H17.5"/>',
    "close": '<path d="M7 7 L17 17 M17 7 L7 17"/>',
    "media": '<path d="M4 7 H14 M4 12 H11 M4 17 H10 M17.5 15.5 V6.5 L20.5 8.5"/><circle cx="15.2" cy="15.6" r="2.3"/>',
    "calendar": '<rect x="4" y="5.5" width="16" height="14" rx="2"/><path d="M4 10 H20 M8.5 3.5 V7 M15.5 3.5 V7"/>'
                f'<circle cx="8.5" cy="14.5" r="1.2" {F}/>',
    "dance": '<path d="M9 17 V6.5 L18 4.5 V15"/><circle cx="6.8" cy="17" r="2.2"/><circle cx="15.8" cy="15" r="2.2"/>',
    "chat": '<path d="M4 6.5 H20 V16 H12 L8 19.5 V16 H4 Z M8 10 H16 M8 12.8 H13"/>',
    "motion": '<path d="M4.5 8.5 L6 6 L8.5 8 H16 L19.5 5.5 M6 8.5 V13 H17 V8.2 M7 13 L5.5 18.5 M10 13 L11 18.5 M14.5 13 '
              'L13.5 18.5 M17 13 L18.5 18.5"/>',
    "plus": '<path d="M12 5.5 V18.5 M5.5 12 H18.5"/>',
    "edit": '<path d="M5 19 L6 15 L15.8 5.2 L18.8 8.2 L9 18 Z M13.6 7.4 L16.6 10.4"/>',
    "delete": '<path d="M5 7 H19 M9.5 7 V4.8 H14.5 V7 M7 7 L7.8 19 H16.2 L17 7 M10.3 10.5 V15.5 M13.7 10.5 V15.5"/>',
    "search": '<circle cx="10.5" cy="10.5" r="5.5"/><path d="M14.7 14.7 L19.5 19.5"/>',
    "cliff": '<path d="M4 10 H11 V20 M16.5 7 V17 M13.8 14.4 L16.5 17.2 L19.2 14.4"/>',
    "bump": '<path d="M12 4 L13.8 8.8 L18.8 6.8 L16.2 11.4 L20 14.4 L15 15 L15 20 L11.6 16.2 L7.6 19.2 L8.4 14.4 '
            'L4 12.4 L8.6 10.6 L7 6 L10.6 8.4Z"/>',
    "turn": '<path d="M18.5 12 A6.5 6.5 0 1 1 15.8 6.7 M16.2 3.2 L16 7 L12.2 6.6"/>',
    "eye": '<path d="M3.5 12 C7 6.4 17 6.4 20.5 12 C17 17.6 7 17.6 3.5 12 Z"/><circle cx="12" cy="12" r="2.6"/>',
    "hear": '<path d="M7.5 10 A4.8 4.8 0 1 1 16.2 12.6 C14.6 14.4 14.4 15 14.2 16.6 A2.8 2.8 0 0 1 9.2 18.2 '
            'M10 10.2 A2.2 2.2 0 1 1 13 12.2"/>',
    "up": '<path d="M6 14.5 L12 8.5 L18 14.5"/>',
    "down": '<path d="M6 9.5 L12 15.5 L18 9.5"/>',
    "left": '<path d="M14.5 6 L8.5 12 L14.5 18"/>',
    "right": '<path d="M9.5 6 L15.5 12 L9.5 18"/>',
    "check": '<path d="M5.5 12.5 L10 17 L18.5 7.5"/>',
    "repeat": '<path d="M5 12 V10 A2.5 2.5 0 0 1 7.5 7.5 H18 M15.5 5 L18 7.5 L15.5 10 M19 12 V14 A2.5 2.5 0 0 1 16.5 16.5 H6 M8.5 14 L6 16.5 L8.5 19"/>',
    "arrow": '<path d="M12 19 V6 M6.5 11 L12 5.5 L17.5 11"/>',
    "turn_right": '<path d="M7 19 V13 A4 4 0 0 1 11 9 H18 M14.5 5.5 L18 9 L14.5 12.5"/>',
    "turn_left": '<path d="M17 19 V13 A4 4 0 0 0 13 9 H6 M9.5 5.5 L6 9 L9.5 12.5"/>',
    "slow": '<path d="M7 14.5 L12 9.5 L17 14.5"/>',
    "brisk": '<path d="M7 12 L12 7 L17 12 M7 17 L12 12 L17 17"/>',
    "fast": '<path d="M7 9.5 L12 4.5 L17 9.5 M7 14.5 L12 9.5 L17 14.5 M7 19.5 L12 14.5 L17 19.5"/>',
    "stand": f'<circle cx="18" cy="7" r="2.8" {F}/><path stroke-width="2.4" d="M6 11.5 H15.5 M6.5 12 V19 M15 12 V19 M5.5 11 L3.5 7.5"/>',
    "sit": f'<circle cx="17" cy="6.5" r="2.8" {F}/><path stroke-width="2.4" fill="currentColor" d="M14 10.5 L6.5 18.5 H11Z"/><path stroke-width="2.4" d="M15.5 11.5 V18.5 M6 18 L3 14.5"/>',
    "lie": f'<circle cx="18" cy="12" r="2.8" {F}/><path stroke-width="2.4" d="M5.5 16 H15 L20.5 18.5 M5.5 18.5 H10 M5 15.5 L3.2 12.5"/>',
    "paw": f'<path d="M12 12 C15 12 18 16 17 18.2 C16 20 14 18.8 12 18.8 C10 18.8 8 20 7 18.2 C6 16 9 12 12 12Z" {F}/><circle cx="5.4" cy="11" r="1.9" {F}/><circle cx="9.4" cy="6.8" r="2" {F}/><circle cx="14.6" cy="6.8" r="2" {F}/><circle cx="18.6" cy="11" r="1.9" {F}/>',
    "bone": '<path d="M8.6 13 L13 8.6 A2.6 2.6 0 1 1 17.4 6.6 A2.6 2.6 0 1 1 15.4 11 L11 15.4 A2.6 2.6 0 1 1 6.6 17.4 A2.6 2.6 0 1 1 8.6 13Z"/>',
    "approach": '<circle cx="16.5" cy="7.5" r="3.5"/><path d="M5 19 L11.5 12.5 M6.5 12.2 H11.8 V17.5"/>',
    "kick_left": '<circle cx="7" cy="15.5" r="3.2"/><path d="M17 5 V12 L13 16.5"/>',
    "kick_right": '<circle cx="17" cy="15.5" r="3.2"/><path d="M7 5 V12 L11 16.5"/>',
    "header": '<circle cx="12" cy="7" r="3.2"/><path d="M12 20 V13.5 M8.8 16.5 L12 13.3 L15.2 16.5"/>',
    "robot": f'<rect x="4.5" y="8" width="15" height="11.5" rx="4"/><path d="M6 8.5 L7 3.8 L10.8 7.8 M18 8.5 L17 3.8 L13.2 7.8"/><circle cx="9.3" cy="13.4" r="1.4" {F}/><circle cx="14.7" cy="13.4" r="1.4" {F}/>',
    "star": '<path d="M12 4.5 L14.2 9.6 L19.7 10.1 L15.5 13.8 L16.8 19.2 L12 16.3 L7.2 19.2 L8.5 13.8 L4.3 10.1 L9.8 9.6Z"/>',
    "card": '<rect x="5" y="4" width="14" height="16" rx="2"/><path d="M9 9 H12 V12 H15 V15 H9Z"/>',
    "home": '<path d="M4.5 11.5 L12 5 L19.5 11.5 V19 H4.5Z"/>',
    "move": '<path d="M12 4 V20 M4 12 H20 M9.5 6.5 L12 4 L14.5 6.5 M9.5 17.5 L12 20 L14.5 17.5 M6.5 9.5 L4 12 L6.5 14.5 M17.5 9.5 L20 12 L17.5 14.5"/>',
    "disc": '<circle cx="12" cy="12" r="8.5"/><circle cx="12" cy="12" r="2.2"/>',
    "shelf": '<path d="M5 5 V19 M9.5 5 V19 M14 6 L18.5 19"/>',
    "hourglass": '<path d="M7 4.5 H17 V7 L7 17 V19.5 H17 V17 L7 7 Z"/>',
    "warning": f'<path d="M12 4 L21 19.5 H3 Z M12 10 V13.5"/><circle cx="12" cy="16.6" r="1.1" {F}/>',
    "radio": f'<circle cx="12" cy="12" r="1.8" {F}/><path d="M8 8 A5.6 5.6 0 0 0 8 16 M16 8 A5.6 5.6 0 0 1 16 16 M5 5.5 A9.6 9.6 0 0 0 5 18.5 M19 5.5 A9.6 9.6 0 0 1 19 18.5"/>',
    "feed": f'<circle cx="6.5" cy="17.5" r="1.8" {F}/><path d="M5 11 A8 8 0 0 1 13 19 M5 5 A14 14 0 0 1 19 19"/>',
    "folder": '<path d="M4 6.5 H10 L12 9 H20 V18 H4Z"/>',
    "leave_home": '<path d="M13 19 H3.5 V11.5 L10 5.5 L15 10 M12 14.5 H21 M18 11.5 L21 14.5 L18 17.5"/>',
    "eye_shut": '<path d="M3.5 10 C7 15.6 17 15.6 20.5 10 M6.5 13.5 L5 16 M12 14.5 V17.5 M17.5 13.5 L19 16"/>',
    "eye_marks": f'<path d="M3 8 V5 H7 M21 8 V5 H17 M3 16 V19 H7 M21 16 V19 H17"/><circle cx="12" cy="12" r="3.4" {F}/>',
    "approach_bone": '<path d="M5 19 L11 13 M6.2 12.7 H11.3 V17.8 M13.5 5 L19 10.5"/>'
                     f'<circle cx="14" cy="4" r="1.5" {F}/><circle cx="12.5" cy="5.5" r="1.5" {F}/>'
                     f'<circle cx="20" cy="10" r="1.5" {F}/><circle cx="18.5" cy="11.5" r="1.5" {F}/>',
}
