"""Los papeles ya hechos: su libro en `entregas/`, su nota de revisión, su corrida y su calificación."""

import os
from copy import deepcopy
from datetime import datetime
from pathlib import Path
from typing import Any

from openpyxl import load_workbook

from auditorias.ejemplo.alcance import Papel, alcance
from auditorias.ejemplo.cedulas.caso import Caso, Pedido
from auditorias.ejemplo.empresa import AREAS, LENTO, NOMBRE
from cimientos.formato import documento, libro
from cimientos.formato.celdas import celdas_de
from cimientos.formato.comparar import comparar
from cimientos.formato.preparo import QUIEN, firma
from expediente import avance
from expediente.archivos import en_json
from papeles.hechura import corridas, entregas

# Qué se le halló, en qué columna, y el pendiente del que depende.
CORREGIR: dict[str, tuple[str, tuple[str, str], list[str]]] = {
    "Estimación de cobro dudoso": (
        "Nadie explicó por qué se pierde la mitad: usa lo que de verdad se ha recuperado.",
        ("Estimación", "Se estima perder"),
        ["P3"],
    ),
    "Pasivos no registrados": (
        "El gasto va sin IVA, y el IVA aparte: así como está, el ajuste queda de más.",
        ("Recibos", "Importe"),
        ["P5"],
    ),
    "Conciliación contable y fiscal": (
        "Falta el ajuste anual por inflación: agrégalo con los saldos promedio del año.",
        ("Conciliación", "Importe"),
        [],
    ),
}
YA_CORREGIDO = "Mercancía de lento movimiento"


class Entregas:
    """Escribe cada papel y contesta lo que su avance dice de él."""

    def __init__(self, trabajo: Path, caso: Caso) -> None:
        self.trabajo, self.caso, self._horas = trabajo, caso, dict[int, float]()
        self._alcance = {"papeles": [{"rubro": uno.rubro, "nombre": uno.nombre} for uno in alcance(caso)]}

    def corrida(self, papel: Papel, **campos: Any) -> tuple[str, str]:
        """Las de un día van una tras otra. Contesta su número y cuándo acabó."""
        hora = self._horas.get(papel.hace, 9.2)
        # Entre 18 y 33 minutos, cada papel siempre los suyos.
        dura = 0.3 + len(papel.nombre) % 6 * 0.05
        self._horas[papel.hace] = hora + dura + 0.1
        inicio, fin = (self.caso.fechas.hace(papel.hace, h) for h in (hora, hora + dura))
        id = f"{inicio[:10]}-{inicio[11:19]}".replace("-", "").replace(":", "")
        id = f"{id[:8]}-{id[8:]}"
        estado = {
            "id": id,
            "estado": "terminada",
            "inicio": inicio,
            "en_fila_desde": self.caso.fechas.hace(papel.hace, hora - 0.05),
            "fin": fin,
            "rubro": papel.rubro,
            "papel": papel.nombre,
            "ejercicio": self.caso.fechas.ejercicio,
            "esfuerzo": "max",
            "esfuerzo_pedido": "max",
            "motivo_esfuerzo": "primera",
            **campos,
        }
        _dejar(corridas.carpeta(self.trabajo, id) / "estado.json", en_json(estado))
        return id, fin

    def hacer(self, papel: Papel) -> dict[str, Any]:
        assert papel.hacer
        pedido = papel.hacer(self.caso)
        nombre = entregas.nombre_de_archivo(papel.nombre)
        archivo = f"{nombre}{entregas.MARCA}{'.docx' if isinstance(pedido, str) else '.xlsx'}"
        destino = entregas.carpeta_del_rubro(papel.rubro, AREAS[papel.rubro], self.caso.fechas.ejercicio)
        nota = f"REVISION_{nombre}.md"
        campos: dict[str, Any] = {"entrega": [str(destino / nota), str(destino / archivo)]}
        if not isinstance(pedido, str):
            campos["procedimiento"] = pedido["procedimiento"]
        if papel.nombre == YA_CORREGIDO:
            de, acabo = self.corrida(papel, **campos)
            self._calificar(de, acabo, "cifra", _lo_que_se_corrigio())
            campos["corrige"] = {"de": de, "que": _lo_que_se_corrigio()}
        corrida, fin = self.corrida(papel, **campos)
        ruta = self.trabajo / destino / archivo
        self._escribir(ruta, papel, pedido)
        _dejar(ruta.with_name(nota), _nota(papel, pedido).encode())
        reporte = f"# {papel.nombre}\n\nSe entregó:\n- `{nota}`\n- `{archivo}`\n"
        _dejar(corridas.carpeta(self.trabajo, corrida) / "reporte.md", reporte.encode())
        for hecho in (ruta, ruta.with_name(nota)):
            _fechar(hecho, fin)
        entregas.guardar_como_se_entrego(self.trabajo, corrida, ruta)
        return {"corrida": corrida, "desde": fin, **self._revision(papel, corrida, fin, ruta, pedido)}

    def _escribir(self, ruta: Path, papel: Papel, pedido: Any) -> None:
        ejercicio, hecho = self.caso.fechas.ejercicio, self.caso.fechas.hace(papel.hace)
        dia = datetime.fromisoformat(hecho).strftime("%d/%m/%Y")
        area = f"{papel.rubro} {AREAS[papel.rubro]}"
        suya = avance.referencias(self._alcance)[papel.rubro, papel.nombre]
        las_demas = avance.para_citar(self._alcance, papel.rubro)
        if isinstance(pedido, str):
            arriba, preparo = f"{NOMBRE} · Ejercicio {ejercicio} · Ref. {suya}", firma(dia)
            documento.escribir(ruta, pedido, arriba, preparo=preparo, referencias=las_demas)
            return
        encabezado = libro.Encabezado(NOMBRE, papel.nombre, area, ejercicio, QUIEN, dia, suya, las_demas)
        libro.escribir(ruta, encabezado, pedido)

    def _revision(self, papel: Papel, corrida: str, fin: str, ruta: Path, pedido: Pedido | str) -> dict[str, Any]:
        """Lo que encontró quien lo revisó."""
        if papel.estado == "por_calificar":
            return {}
        resultado, corregir = "limpio", list[dict[str, Any]]()
        campos: dict[str, Any] = {}
        if papel.estado == "por_corregir":
            que, (hoja, columna), pendientes = CORREGIR[papel.nombre]
            celdas = _celdas(ruta, hoja, columna)
            resultado, corregir = "metodo", [{"n": 1, "que": que, "celdas": celdas, "pendientes": pendientes}]
            campos = {"corregir": corregir, "corregir_desde": corrida}
        if papel.nombre == YA_CORREGIDO and not isinstance(pedido, str):
            campos = {"corregido": self._corregido(papel, corrida, fin, ruta, pedido)}
        self._calificar(corrida, fin, resultado, corregir, "programa" if papel.nombre == YA_CORREGIDO else "juez")
        return campos

    def _calificar(
        self, corrida: str, fecha: str, resultado: str, corregir: list[dict[str, Any]], por: str = "juez"
    ) -> None:
        dicho = {"fecha": fecha, "resultado": resultado, "por": por, "nota": None, "corregir": corregir}
        _dejar(corridas.carpeta(self.trabajo, corrida) / "calificacion.json", en_json(dicho))

    def _corregido(self, papel: Papel, corrida: str, fin: str, ruta: Path, pedido: Pedido) -> dict[str, Any]:
        """La versión de antes traía una cifra mal copiada: queda guardada, y se compara de verdad."""
        antes, anterior = corridas.carpeta(self.trabajo, corrida) / "antes" / ruta.name, deepcopy(pedido)
        suyo = next(r for r in anterior["hojas"][0]["renglones"] if r["celdas"][0] == LENTO.nombre)
        suyo["celdas"][2] *= 10
        self._escribir(antes, papel, anterior)
        celdas = comparar(antes, ruta)
        return {
            "fecha": fin,
            "total": len(celdas),
            "celdas": celdas,
            "correcciones": _lo_que_se_corrigio(),
            "pendientes": [],
            "quitadas": [],
        }


def _lo_que_se_corrigio() -> list[dict[str, Any]]:
    return [{"n": 1, "que": f"Las piezas que salieron de “{LENTO.nombre}” están diez veces de más."}]


def _celdas(ruta: Path, hoja: str, columna: str) -> str:
    """Los renglones de esa columna, sin su total: `Recibos!D12:D14`."""
    activa = load_workbook(ruta)[hoja]
    titulo = next(c for c in celdas_de(activa) if c.value == columna)
    ultima = titulo.row + 1
    while activa.cell(ultima + 2, titulo.column).value is not None:
        ultima += 1
    return f"{hoja}!{titulo.column_letter}{titulo.row + 1}:{titulo.column_letter}{ultima}"


def _nota(papel: Papel, pedido: Any) -> str:
    if isinstance(pedido, str):
        partes = [("Qué se hizo", "Se juntó lo decidido en la planeación para que el socio lo lea de corrido.")]
    else:
        hizo = "\n".join(f"- {paso}" for paso in pedido["procedimiento"])
        partes = [("Qué se hizo", hizo), ("A qué se llegó", pedido["conclusion"])]
    partes.append(("Qué conviene que vea una persona", papel.ver or "Nada en especial."))
    dichas = "\n\n".join(f"## {n}. {titulo}\n\n{texto}" for n, (titulo, texto) in enumerate(partes, 1))
    return f"# Nota de revisión: {papel.nombre}\n\n{dichas}\n"


def _dejar(ruta: Path, dicho: bytes) -> None:
    """Sin esperar al disco: si algo corta esto, la auditoría se arma otra vez entera."""
    ruta.parent.mkdir(parents=True, exist_ok=True)
    ruta.write_bytes(dicho)


def _fechar(ruta: Path, cuando: str) -> None:
    momento = datetime.fromisoformat(cuando).timestamp()
    os.utime(ruta, (momento, momento))
