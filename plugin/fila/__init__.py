"""El trabajo de esta compu: lo que espera su turno, lo que tarda y lo que gasta."""
