"""Lo contado, en el mismo papel que los demás de la auditoría: contra los libros, con de dónde sale cada cifra."""

from collections.abc import Iterable
from pathlib import Path
from typing import Any

from cimientos.formato.fuentes import Fuente
from cimientos.formato.libro import Encabezado
from cimientos.formato.libro import escribir as escribir_papel
from distancia.conteos.anotar import VALORES
from distancia.conteos.cifras import con_comas
from distancia.conteos.comparar import caja, comparar
from distancia.conteos.papeles import comun
from distancia.conteos.papeles.comun import en_celda
from distancia.conteos.papeles.palabras import conclusion, en_la_lista, procedimiento
from expediente.ficha import razon_social
from expediente.tomas import ARQUEO, Toma

CONTEOS = "Quién contó"
COSTO = "Costo unitario"
VALOR = "Valor de la diferencia"
CANTIDADES = ("En libros", "Contó el cliente", "Contado", "Contra el cliente", "Contra libros")
# Cada columna, y lo que tuvo que dar el cliente para que exista.
COLUMNAS = {
    "Código": "codigo",
    "Qué es": None,
    "Unidad": "unidad",
    "En libros": None,
    "Contó el cliente": "cliente",
    "Contado": None,
    "Contra el cliente": "cliente",
    "Contra libros": None,
    COSTO: "costo",
    VALOR: "costo",
}


def _resta(menos: str) -> dict[str, str]:
    """Redondeada: a Excel 482.4 menos 482.5 le da -0.10000000000002."""
    return {"formula": f"=ROUND({menos},4)"}


def _decimales(textos: Iterable[str | None]) -> int:
    """Los que hacen falta para que ninguna cantidad se vea redondeada."""
    return max((len(texto.partition(".")[2]) for texto in textos if texto), default=0)


def _conteo(toma: Toma) -> dict[str, Any]:
    """Sólo con las columnas que dio el cliente."""
    fuente = toma["fuente"]
    dio = {campo for uno in toma["renglones"] for campo in ("codigo", "unidad", "cliente", "costo") if uno[campo]}
    columnas = [titulo for titulo, pide in COLUMNAS.items() if pide is None or pide in dio]
    letra = {titulo: chr(ord("A") + n) for n, titulo in enumerate(columnas)}
    renglones = []
    for uno in toma["renglones"]:
        conteo, costo = uno["conteo"], uno["costo"]
        contra = {
            "Contra libros": "En libros",
            **({"Contra el cliente": "Contó el cliente"} if uno["cliente"] is not None else {}),
        }
        restas = {
            cual: _resta(f"{letra['Contado']}{{fila}}-{letra[de]}{{fila}}") for cual, de in contra.items() if conteo
        }
        valor = (
            {"formula": f"=ROUND({letra['Contra libros']}{{fila}}*{letra[COSTO]}{{fila}},2)"}
            if conteo and costo
            else None
        )
        suyo = {
            "Código": uno["codigo"],
            "Qué es": uno["descripcion"],
            "Unidad": uno["unidad"],
            "En libros": en_celda(uno["libros"]),
            "Contó el cliente": en_celda(uno["cliente"]),
            COSTO: en_celda(costo),
            # Quién lo contó y cuándo está en esa hoja, en su renglón.
            "Contado": {"formula": f"={{{CONTEOS}!C:{uno['n']}}}"} if conteo else "Por contar",
            **restas,
            VALOR: valor,
        }
        lugar = Fuente(fuente["archivo"], f"renglón {uno['fila']}")
        renglones.append({"celdas": [suyo.get(titulo) for titulo in columnas], "fuente": lugar})
    suma = {"formula": f"=SUM({letra[VALOR]}{{primera}}:{letra[VALOR]}{{ultima}})"} if VALOR in letra else None
    cantidades = [uno[campo] for uno in toma["renglones"] for campo in ("libros", "cliente")]
    cantidades += [uno["conteo"]["contado"] for uno in toma["renglones"] if uno["conteo"]]
    return {
        "nombre": "Contra libros",
        "columnas": columnas,
        "renglones": renglones,
        "total": ["Total", *[None] * (len(columnas) - 2), suma] if suma else None,
        "cuentan": [titulo for titulo in columnas if titulo in CANTIDADES],
        "decimales": _decimales(cantidades),
    }


def _su_foto(conteo: dict[str, Any]) -> str:
    return (conteo.get("foto") or "").rpartition("/")[2]


def _del_almacen(toma: Toma) -> dict[str, Any]:
    renglones = [
        {
            "celdas": [
                uno["descripcion"],
                uno["codigo"],
                uno["ubicacion"],
                uno["unidad"],
                en_celda(uno["contado"]),
                en_la_lista(uno),
                uno["nota"],
                _su_foto(uno),
            ],
            "fuente": f"Conteo de {comun.quien_conto(uno)}",
        }
        for uno in toma["agregados"]
    ]
    columnas = [
        "Lo que se vio en el almacén",
        "Código",
        "Dónde estaba",
        "Unidad",
        "Contado",
        "En la lista",
        "Nota",
        "Foto",
    ]
    decimales = _decimales(uno["contado"] for uno in toma["agregados"])
    return {
        "nombre": "Del almacén",
        "columnas": columnas,
        "renglones": renglones,
        "cuentan": ["Contado"],
        "decimales": decimales,
    }


def _conteos(toma: Toma) -> dict[str, Any]:
    """Quién contó cada cosa, qué dijo, y lo que se contó antes y ya no vale."""
    renglones = []
    for uno in toma["renglones"]:
        for conteo in (uno["conteo"], *sorted(uno["antes"], key=lambda c: c["cuando"], reverse=True)):
            if conteo:
                vale = conteo is uno["conteo"]
                nombre = str(uno["n"]) if vale else f"{uno['n']}, antes"
                que = " · ".join(filter(None, (uno["codigo"], uno["descripcion"])))
                celdas = [nombre, que, en_celda(conteo["contado"]), conteo["nota"], _su_foto(conteo)]
                renglones.append({"celdas": celdas, "fuente": f"Conteo de {comun.quien_conto(conteo)}"})
    columnas = ["Renglón", "Qué es", "Contado", "Nota", "Foto"]
    decimales = _decimales(c["contado"] for uno in toma["renglones"] for c in (uno["conteo"], *uno["antes"]) if c)
    return {
        "nombre": CONTEOS,
        "columnas": columnas,
        "renglones": renglones,
        "cuentan": ["Contado"],
        "decimales": decimales,
    }


def _conteos_de_la_caja(arqueo: dict[str, Any]) -> list[dict[str, Any]]:
    """Lo que anotó quien la contó, y lo que se contó antes y ya no vale."""
    vale, antes = arqueo["contado"], sorted(arqueo["antes"], key=lambda c: c["cuando"], reverse=True)
    if not (antes or vale["nota"] or vale.get("foto")):
        return []
    renglones = [
        {
            "celdas": [
                "El que vale" if conteo is vale else "Antes",
                en_celda(caja({**arqueo, "contado": conteo})["total"]),
                conteo["nota"],
                _su_foto(conteo),
            ],
            "fuente": f"Conteo de {comun.quien_conto(conteo)}",
        }
        for conteo in (vale, *antes)
    ]
    return [{"nombre": CONTEOS, "columnas": ["Conteo", "Lo que había", "Nota", "Foto"], "renglones": renglones}]


def _de_la_caja(toma: Toma) -> list[dict[str, Any]]:
    """Primero el resultado; luego, pieza por pieza y papel por papel, lo que había."""
    arqueo, contado = toma["arqueo"], toma["arqueo"]["contado"]
    saldo = {"celdas": ["Saldo en libros", en_celda(arqueo["saldo"])], "fuente": "Libros del cliente"}
    hoja = {"nombre": "Contra libros", "columnas": ["La caja", "Importe"], "renglones": [saldo]}
    if contado is None:
        return [hoja]
    fuente = f"Conteo de {comun.quien_conto(contado)}"
    renglones = [
        {"celdas": [f"De ${con_comas(valor)}", en_celda(piezas), en_celda(valor), {"formula": "=B{fila}*C{fila}"}]}
        for valor in VALORES
        if (piezas := contado["denominaciones"].get(valor))
    ]
    for cuales, que in (("vales", "Vale"), ("comprobantes", "Comprobante")):
        renglones += [
            {"celdas": [f"{que}: {uno['concepto']}", None, None, en_celda(uno["importe"])]} for uno in contado[cuales]
        ]
    if not renglones:
        renglones = [{"celdas": ["No había nada", None, None, 0]}]
    hoja["renglones"] = [
        {"celdas": ["Lo que había", {"formula": "={Lo que había!D}"}], "fuente": fuente},
        saldo,
        {
            "celdas": [
                "Diferencia",
                {"formula": "=ROUND({Contra libros!B:Lo que había}-{Contra libros!B:Saldo en libros},2)"},
            ]
        },
    ]
    total = ["Total", None, None, {"formula": "=SUM(D{primera}:D{ultima})"}]
    columnas = ["Billetes, monedas y papeles", "Piezas", "De cuánto", "Importe"]
    que_habia = [{**uno, "fuente": fuente} for uno in renglones]
    lo_que_habia = {
        "nombre": "Lo que había",
        "columnas": columnas,
        "renglones": que_habia,
        "total": total,
        "cuentan": ["Piezas"],
    }
    return [hoja, lo_que_habia, *_conteos_de_la_caja(arqueo)]


def escribir(ruta: Path, trabajo: Path, toma: Toma) -> None:
    de_caja = toma["tipo"] == ARQUEO
    hojas = _de_la_caja(toma) if de_caja else [_conteo(toma), _conteos(toma), _del_almacen(toma)]
    encabezado = Encabezado(
        razon_social(trabajo),
        f"{comun.que_es(toma)}: {toma['titulo']}",
        "Efectivo" if de_caja else "Inventarios",
        toma["ejercicio"],
        comun.preparo(toma),
        comun.hoy(),
    )
    al_dia = comun.del_dia(toma)
    objetivo = (
        f"Comprobar que el dinero de la caja existe y es el de los libros al {al_dia}."
        if de_caja
        else f"Comprobar que la mercancía del almacén existe y es la de los libros al {al_dia}."
    )
    pedido = {
        "objetivo": objetivo,
        "procedimiento": procedimiento(toma),
        "conclusion": conclusion(toma, comparar(toma)),
        "hojas": [hoja for hoja in hojas if hoja["renglones"]],
    }
    escribir_papel(ruta, encabezado, pedido)
