"""Lo que una corrida se llevó del límite de Claude, de lo que su propio asistente va diciendo."""

from typing import Any

VENTANAS = {"semanal": "seven_day", "cinco": "five_hour"}
# Dos lecturas de la misma ventana pueden decir su renovación con unos minutos de diferencia.
MISMA = 600


class Uso:
    def __init__(self) -> None:
        self._primera: dict[str, Any] = {}
        self._ultima: dict[str, Any] = {}
        # Cuándo se renueva la que ya no deja pasar.
        self.llena_hasta = 0.0

    def ver(self, evento: dict[str, Any]) -> bool:
        """Contesta si dijo cuánto lleva la cuenta."""
        info = evento.get("rate_limit_info") if evento.get("type") == "rate_limit_event" else None
        if not isinstance(info, dict):
            return False
        renueva = info.get("resetsAt")
        if info.get("status") == "rejected" and isinstance(renueva, (int, float)):
            self.llena_hasta = renueva
        ventanas = info.get("unifiedWindows")
        if not isinstance(ventanas, dict):
            # Algunas cuentas dicen sólo la que nombran.
            ventanas = {info["rateLimitType"]: info} if "utilization" in info and "rateLimitType" in info else {}
        self._primera = {**ventanas, **self._primera}
        self._ultima = {**self._ultima, **ventanas}
        return bool(ventanas)

    def total(self) -> dict[str, float]:
        """En puntos de cada ventana. Si se renovó a la mitad, no se sabe."""
        dicho = {}
        for nombre, cual in VENTANAS.items():
            antes, luego = self._primera.get(cual), self._ultima.get(cual)
            if not isinstance(antes, dict) or not isinstance(luego, dict) or antes is luego:
                continue
            try:
                puntos = 100 * (luego["utilization"] - antes["utilization"])
                misma = abs(luego.get("resetsAt", 0) - antes.get("resetsAt", 0)) < MISMA
            except (LookupError, TypeError):
                continue
            if misma and puntos >= 0:
                dicho[nombre] = round(puntos, 1)
        return dicho
