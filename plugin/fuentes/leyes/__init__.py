"""La biblioteca de leyes de esta compu: qué se baja, de dónde, y cómo se guarda."""
