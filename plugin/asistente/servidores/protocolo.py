"""El protocolo de los servidores (MCP): un mensaje JSON por renglón, por la entrada y la salida.

    SERVIDOR = Servidor("reglas", "Consulta la guía antes de hacer un papel.")

    @SERVIDOR.herramienta("Da un apartado de la guía.", {"apartado": texto("Cuál")}, ["apartado"], escribe=None)
    def reglas_sistema(datos): return "…"

Una `Falla` le llega al asistente como error de la herramienta, con su frase, para que corrija.
"""

import json
import os
import sys
import traceback
from collections import deque
from collections.abc import Callable, Iterable, Iterator
from contextlib import suppress
from contextvars import ContextVar
from math import isinf, isnan
from pathlib import Path
from threading import Lock, Thread
from typing import Any, NamedTuple

from expediente import Falla, ajeno, alta
from expediente.archivos import SIN_LUGAR
from expediente.campos import como_se_lee, en_numero
from expediente.de_quien_es import DeQuien

VERSIONES = ("2025-11-25", "2025-06-18", "2025-03-26", "2024-11-05")
# Quien corta su respuesta en lo que cabe se pasa por poco, y acaba diciendo cómo se pide lo que sigue.
LO_MAS = 50_000
NO_ES_MENSAJE = -32700
NO_ES_PEDIDO = -32600
NO_HAY_METODO = -32601
MAL_PEDIDO = -32602
FALLO = -32603
NO_SALIO = "No se pudo: revisa lo que pediste y, si está bien, sigue sin ella."
DISCO_LLENO = (
    "No se guardó: el disco de esta compu está lleno. Díselo a la persona, y vuelve a pedirlo cuando libere espacio."
)
COORDINADOR = ""
PEDIDO: ContextVar[Any] = ContextVar("pedido", default=None)
"""El número de la llamada que se atiende: con él la pueden cancelar."""

Datos = dict[str, Any]


def texto(que_es: str, *valores: str) -> Datos:
    return {"type": "string", "description": que_es, **({"enum": list(valores)} if valores else {})}


def registro(campos: Datos, faltan: Iterable[str] = (), que_es: str = "") -> Datos:
    forma = {"type": "object", "properties": campos, "required": list(faltan)}
    return {**forma, "description": que_es} if que_es else forma


def lista(de: Datos, que_es: str = "") -> Datos:
    return {"type": "array", "items": de, **({"description": que_es} if que_es else {})}


def _finito(dicho: str) -> float:
    if isinf(numero := float(dicho)) or isnan(numero):
        raise ValueError(f"{dicho} no es una cifra.")
    return numero


def en_datos(dicho: str | bytes) -> Any:
    """Sin lo que sólo Python toma por un número, como NaN: un registro con eso ya no lo leería la aplicación."""
    return json.loads(dicho, parse_float=_finito, parse_constant=_finito)


def como_dato(dicho: Any) -> Any:
    """Muchas veces llega ya escrito como JSON."""
    if isinstance(dicho, str):
        with suppress(ValueError):
            return en_datos(dicho)
    return dicho


def en_su_forma(dicho: Any, forma: Datos) -> Any:
    """Lo que el asistente dio de otro modo y se entiende: una lista escrita como texto, un paso suelto, un 500 sin comillas."""
    tipo = forma.get("type")
    if tipo in ("array", "object", "boolean"):
        es = {"array": list, "object": dict, "boolean": bool}[tipo]
        leido = como_dato(dicho)
        dicho = leido if isinstance(leido, es) else dicho
    if tipo == "array":
        if isinstance(dicho, str) and dicho.strip() and forma["items"].get("type") == "string":
            dicho = [dicho]
        elif isinstance(dicho, dict) and forma["items"].get("type") == "object":
            dicho = [dicho]
        return [en_su_forma(uno, forma["items"]) for uno in dicho] if isinstance(dicho, list) else dicho
    if tipo == "object" and isinstance(dicho, dict):
        campos = forma.get("properties", {})
        return {campo: en_su_forma(valor, campos.get(campo, {})) for campo, valor in dicho.items()}
    if tipo in ("number", "integer"):
        return en_numero(dicho)
    return str(dicho) if tipo == "string" and isinstance(dicho, int) and not isinstance(dicho, bool) else dicho


def _lo_que_falta(dicho: Any, forma: Datos, en: str = "") -> Iterator[str]:
    """Lo que pide su forma y no trae, también adentro: “viene”, en “documentos”."""
    if forma.get("type") == "array" and isinstance(dicho, list):
        for uno in dicho:
            yield from _lo_que_falta(uno, forma["items"], en)
    elif forma.get("type") == "object":
        donde, suyo = f", en “{en}”" if en else "", dicho if isinstance(dicho, dict) else {}
        yield from (f"“{campo}”{donde}" for campo in forma.get("required", ()) if suyo.get(campo) in (None, "", []))
        for campo, suya in forma.get("properties", {}).items():
            if campo in suyo:
                yield from _lo_que_falta(suyo[campo], suya, campo)


DE_CUAL_ANO = {"ejercicio": texto("De qué año es, si la auditoría lleva varios")}


class _Herramienta(NamedTuple):
    nombre: str
    que_hace: str
    entrada: Datos
    roles: tuple[str, ...]
    escribe: DeQuien | None
    hacer: Callable[[Datos], str]


def _en_su_ano(una: _Herramienta, datos: Datos) -> str:
    ejercicio = datos.get("ejercicio")
    if not ejercicio:
        return una.hacer(datos)
    with alta.en_el_ano(alta.auditoria_de(Path.cwd()), str(ejercicio)):
        return una.hacer(datos)


def _con_lo_que_se_va(una: _Herramienta, datos: Datos) -> str:
    ajeno.YA_NO_DICE.set(ya_no_dice := deque[str]())
    dicho = _en_su_ano(una, datos)
    return f"{dicho} Con eso ya no se lee: “{'”; “'.join(ya_no_dice)}”." if ya_no_dice else dicho


class _MalPedido(Exception):
    pass


def _lo_que_cabe(dicho: str) -> str:
    """De una respuesta más larga el asistente no vería nada: ni que lo que pidió ya se hizo."""
    if len(dicho) <= LO_MAS:
        return dicho
    from cimientos.formato.leer import LETRAS

    return f"{dicho[:LETRAS]}… (Lo que pediste se hizo; su respuesta no cabe completa, y hasta aquí se lee.)"


class Servidor:
    a_la_vez = False
    """Una llamada no espera a que acabe otra."""

    def __init__(self, nombre: str, para_que: str) -> None:
        self.nombre, self.para_que = nombre, para_que
        self._herramientas: list[_Herramienta] = []

    def de_quien(self) -> dict[str, DeQuien | None]:
        """De quién es lo que escribe cada una."""
        return {una.nombre: una.escribe for una in self._herramientas}

    def herramienta(
        self,
        que_hace: str,
        campos: Datos,
        faltan: Iterable[str] = (),
        roles: tuple[str, ...] = (COORDINADOR,),
        *,
        escribe: DeQuien | None,
    ) -> Callable[[Callable[[Datos], str]], Callable[[Datos], str]]:
        """
        `roles`: en qué sesiones está (`VAREMO_ROL`); la de la auditoría no lleva ninguno. `escribe`: de quién es lo que deja escrito;
        None, si sólo lee.
        """

        def sumar(hacer: Callable[[Datos], str]) -> Callable[[Datos], str]:
            # En una auditoría con varios años abiertos, la sesión dice de cuál es; un papel ya es del suyo.
            entrada = registro({**campos, **(DE_CUAL_ANO if COORDINADOR in roles else {})}, faltan)
            self._herramientas.append(_Herramienta(hacer.__name__, que_hace, entrada, roles, escribe, hacer))
            return hacer

        return sumar

    def _de_esta_sesion(self) -> list[_Herramienta]:
        rol = os.environ.get("VAREMO_ROL", COORDINADOR)
        return [una for una in self._herramientas if rol in una.roles]

    def _presentarse(self, pedido: Datos) -> Datos:
        pedida = pedido.get("protocolVersion")
        return {
            "protocolVersion": pedida if pedida in VERSIONES else VERSIONES[0],
            "capabilities": {"tools": {}},
            "serverInfo": {"name": f"varemo-{self.nombre}", "version": "1"},
            "instructions": self.para_que,
        }

    def _listar(self, _: Datos) -> Datos:
        return {
            "tools": [
                {
                    "name": una.nombre,
                    "description": una.que_hace,
                    "inputSchema": una.entrada,
                    # Son pocas: que el asistente las vea sin tener que buscarlas.
                    "_meta": {"anthropic/alwaysLoad": True},
                }
                for una in self._de_esta_sesion()
            ]
        }

    def _llamar(self, pedido: Datos) -> Datos:
        datos = pedido.get("arguments")
        if not isinstance(datos, dict | None):
            raise _MalPedido("arguments must be an object")
        una = next((u for u in self._de_esta_sesion() if u.nombre == pedido.get("name")), None)
        if una is None:
            raise _MalPedido(f"No hay una herramienta {pedido.get('name')}.")
        datos = en_su_forma(datos or {}, una.entrada)
        datos = como_se_lee(datos) if una.escribe else datos
        faltan = [campo for campo in una.entrada["required"] if datos.get(campo) in (None, "", [])]
        try:
            if faltan:
                raise Falla(f"Falta {', '.join(f'“{campo}”' for campo in faltan)}.")
            dicho, mal = _con_lo_que_se_va(una, datos), False
        except Falla as falla:
            dicho, mal = str(falla), True
        except Exception as error:
            # Lo técnico, a la bitácora de Claude Code; el servidor sigue.
            traceback.print_exc()
            lleno = isinstance(error, OSError) and error.errno in SIN_LUGAR
            # Muchas se entienden sin algo de adentro: sólo si no se pudo se dice qué era.
            sin_eso = "; ".join(dict.fromkeys(_lo_que_falta(datos, una.entrada)))
            dicho, mal = DISCO_LLENO if lleno else f"Falta {sin_eso}." if sin_eso else NO_SALIO, True
        return {"content": [{"type": "text", "text": _lo_que_cabe(dicho)}], "isError": mal}

    def contestar(self, mensaje: Any) -> Datos | None:
        """La respuesta a un mensaje; un aviso no lleva."""
        if not isinstance(mensaje, dict) or "method" not in mensaje:
            return None
        metodo, pedido = mensaje["method"], mensaje.get("params")
        if "id" not in mensaje:
            return None
        if not isinstance(metodo, str) or not isinstance(pedido, dict | None):
            return _error(mensaje["id"], NO_ES_PEDIDO, "Invalid request")
        hacer = {
            "initialize": self._presentarse,
            "ping": lambda _: {},
            "tools/list": self._listar,
            "tools/call": self._llamar,
        }.get(metodo)
        try:
            if hacer is None:
                return _error(mensaje["id"], NO_HAY_METODO, f"Method not found: {metodo}")
            return {"jsonrpc": "2.0", "id": mensaje["id"], "result": hacer(pedido or {})}
        except _MalPedido as mal:
            return _error(mensaje["id"], MAL_PEDIDO, str(mal))
        except Exception:
            # Un mensaje que nadie previó no deja a la sesión sin sus herramientas.
            traceback.print_exc()
            return _error(mensaje["id"], FALLO, "Internal error")

    def cancelar(self, pedido: Any) -> None:
        """Ya nadie espera lo que contesta."""

    def atender(self) -> None:
        """Hasta que se cierre la entrada. Lo que algo imprima por descuido no entra al protocolo."""
        salida, turno = os.fdopen(os.dup(1), "wb"), Lock()
        os.dup2(2, 1)

        def decir(respuesta: Datos | None) -> None:
            if respuesta is not None:
                # Un emoji que llegó a la mitad no se puede escribir tal cual.
                dicho = json.dumps(respuesta, ensure_ascii=False).encode(errors="replace")
                with turno:
                    salida.write(dicho + b"\n")
                    salida.flush()

        def responder(mensaje: Any) -> None:
            PEDIDO.set(mensaje.get("id") if isinstance(mensaje, dict) else None)
            decir(self.contestar(mensaje))

        for renglon in sys.stdin.buffer:
            if not renglon.strip():
                continue
            try:
                mensaje = en_datos(renglon)
            except (ValueError, RecursionError):
                decir(_error(None, NO_ES_MENSAJE, "Parse error"))
                continue
            metodo = mensaje.get("method") if isinstance(mensaje, dict) else None
            if metodo == "notifications/cancelled" and isinstance(mensaje.get("params"), dict):
                self.cancelar(mensaje["params"].get("requestId"))
            elif metodo == "tools/call" and self.a_la_vez:
                Thread(target=responder, args=(mensaje,)).start()
            else:
                responder(mensaje)


def _error(id: Any, codigo: int, mensaje: str) -> Datos:
    return {"jsonrpc": "2.0", "id": id, "error": {"code": codigo, "message": mensaje}}
