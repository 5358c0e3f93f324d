"""Las auditorías de esta compu: las copias de sus carpetas y la de ejemplo."""
