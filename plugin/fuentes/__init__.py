"""De dónde sale cada cifra y cada regla: leyes, SAT, plantillas y las ligas de cada papel."""
