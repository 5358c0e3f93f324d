"""La vuelta de una auditoría entre las compus que la llevan: deja lo de ésta, aplica lo que le contestaron y lee lo demás."""

import hashlib
import json
import time
from collections.abc import Iterable
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from equipo import sin_valer
from equipo.decisiones.decision import TIEMPO, huella, sana
from equipo.decisiones.registro import DEL_EQUIPO, por_decir
from equipo.en_comun import quien_aprobo
from equipo.en_comun.carpeta import por_juntar
from equipo.en_comun.registro import cambiado
from equipo.entre_compus import aprobados_alla, de_antes, estados
from equipo.entre_compus.compartir import sin_su_carpeta
from equipo.entre_compus.lugar import OCUPADA, Auditoria, no_se_escribio, turno
from equipo.entre_compus.notas import nombre_de_la_compu
from equipo.entre_compus.sin_acceso import compus_sin_acceso
from equipo.espera import armar as armar_espera
from equipo.espera import auditoria, sin_lo_que_salio
from equipo.publicado import armar as armado
from expediente import Falla, alta, apartados, avance, lecciones, legajo
from expediente.archivos import escribir, leer_json
from expediente.candado import Ocupado
from expediente.persona import hay_persona, la_persona
from expediente.tiempos import ahora, en_texto
from fila.turnos import entradas

# Lo que se armó la vez pasada, con lo que había: sin cambios no se vuelve a armar.
GUARDADO = "vuelta_equipo_{}.json"
DIA = 24 * 60 * 60
# Hasta cuántos años antes se buscan las lecciones del último: uno se pudo saltar.
ANTERIORES = 3
# Lo que se atiende de cada compu en una vuelta: si una deja miles, las de las demás no la esperan.
DE_CADA_UNA = 50
SE_FUE = "{} ya no tiene acceso al despacho."


def _cuando(una: dict[str, Any]) -> str:
    return una["fecha"]


class _Vuelta:
    def __init__(self, suya: Auditoria, fila: list[entradas.Entrada]) -> None:
        self.suya, self.fila = suya, fila
        self.trabajo, self.ejercicio = suya.trabajo, suya.ejercicio
        self.espejos = armado.espejos_de(self.trabajo, self.ejercicio)
        self.ruta = Path(self.trabajo, "_control", GUARDADO.format(self.ejercicio))
        self.antes = self._guardado()
        self.falta_la_nube = False
        self.algo_espera = False

    def _guardado(self) -> dict[str, Any]:
        try:
            dicho = leer_json(self.ruta)
        except Falla:
            dicho = None
        return dicho if isinstance(dicho, dict) else {}

    def firma(self) -> str:
        """Cambia si cambió algo aquí o en lo que dejaron las demás."""
        aqui = armado.como_esta(self.trabajo, self.espejos, armado.de_la_fila(self.trabajo, self.fila))
        otras = estados.vistas(self.suya.equipo, self.ejercicio, self.suya.huella)
        fuera = sorted(compus_sin_acceso(self.suya.acceso.llave)), aprobados_alla.toca_preguntar(
            self.trabajo, self.ejercicio
        )
        dicho = json.dumps(
            [self.suya.mias, self.suya.huella, str(self.suya.equipo), self.ejercicio, aqui, otras, fuera]
        )
        return hashlib.sha256(dicho.encode()).hexdigest()[:32]

    def _guardar(self, firma: str) -> None:
        """`firma`, la de antes de leer: lo que llegó o cambió mientras tanto es nuevo para la siguiente vuelta."""
        # Con algo que todavía espera, también se da completa.
        dicho = {
            "firma": "" if self.falta_la_nube or self.algo_espera else firma,
            "fuentes": self.antes.get("fuentes") or {},
            "quedaron": estados.como_quedaron(self.trabajo, self.ejercicio, self.suya.mias),
        }
        if dicho != self._guardado():
            escribir(self.ruta, json.dumps(dicho).encode(), asentar=False)

    # ---- Lo de ésta ----

    def armar(self) -> dict[str, Any]:
        fuentes = self.antes.setdefault("fuentes", {})
        return armado.armar(
            self.trabajo, self.ejercicio, DEL_EQUIPO.leer(self.trabajo), self.espejos, self.fila, fuentes
        )

    def _registrar_firmas(self) -> None:
        """Lo que se firmó sin internet llega a la nube en cuanto haya."""
        mandadas = DEL_EQUIPO.leer(self.trabajo)["mandadas"]
        faltan = [rid for rid, una in mandadas.items() if not (una.get("en_la_nube") or una.get("negada"))]
        if faltan and not self.falta_la_nube:
            # La nube las guarda a nombre de quien está hoy en la compu: sin saber quién es, esperan.
            yo = ((la_persona().cuenta if hay_persona() else None) or {}).get("id")
            # Lo que habla con la nube tarda en cargarse, y casi nunca hace falta.
            from cimientos.nube import firmas
            from cimientos.nube.pedir import NoContesta

            for rid in faltan:
                una = mandadas[rid]
                de = (una.get("cuenta") or {}).get("id")
                if de and not yo:
                    self.algo_espera = True
                    continue
                try:
                    if de and de != yo:
                        raise Falla(f"{una['quien']} ya no usa esa compu.")
                    aprueba = una["eleccion"] == "aprobar"
                    firmas.registrar(self.suya.acceso, huella(una), una["auditoria"], una["ejercicio"], aprueba)
                    queda = {"en_la_nube": True}
                except NoContesta:
                    self.falta_la_nube = True
                    return
                except Falla as falla:
                    # Ya no le toca: no llega, y aquí se dice por qué.
                    queda = {"negada": str(falla)}
                with DEL_EQUIPO.cambiar(self.trabajo) as dato:
                    dato["mandadas"][rid].update(queda)

    def publicar(
        self, armada: dict[str, Any], otras: Iterable[dict[str, Any]] = ()
    ) -> tuple[dict[str, Any], dict[str, Any]]:
        """Lo que esta compu dice, y si se pudo dejar."""
        self._registrar_firmas()
        como_la_conocen = {"auditoria": self.suya.huella, "ejercicio": self.ejercicio, "papeles": armada.get("papeles")}
        if not self.falta_la_nube and quien_aprobo.registrar(self.suya, como_la_conocen):
            self.algo_espera = True
        # El que se revisa se puede aprobar otra vez si a las horas nadie lo revisó, aunque nada más cambie.
        if any(papel.get("cambio") for papel in armada["papeles"]):
            self.algo_espera = True
        del_equipo, acceso = DEL_EQUIPO.leer(self.trabajo), self.suya.acceso
        hechas = {
            rid: {campo: una[campo] for campo in ("estado", "razon", "fecha") if una.get(campo)}
            for rid, una in del_equipo["aplicadas"].items()
        }
        # También las de otro año: quien ya va en éste dice que no se aplicaron.
        mandadas = list(del_equipo["mandadas"].values())

        def de_la_compu(compu: str) -> dict[str, Any]:
            return {
                "version": 1,
                "auditoria": self.suya.huella,
                "ejercicio": self.ejercicio,
                "compu": compu,
                "persona": acceso.persona or None,
                "nombre_compu": nombre_de_la_compu(),
                "respuestas": [una for una in mandadas if una["de"] == compu],
                "hechas": hechas,
            }

        hoy, *se_llamaba = self.suya.mias
        mio, publicado = {**de_la_compu(hoy), **armada}, {"ok": True}
        if sigue_a := de_antes.de_aqui(self.trabajo, acceso.llave, self.ejercicio, self.suya.mias):
            mio["sigue_a"] = sigue_a
        hasta = de_antes.de_todas({}, otras).get(hoy, {}).get("hasta", 0)
        try:
            dejado = estados.dejar(self.trabajo, self.suya.equipo, acceso.llave, mio, ahora(), hasta)
            de_antes.recordar(self.trabajo, acceso.llave, dejado)
            mio["deshechas"] = dejado.get("deshechas") or []
            for compu in se_llamaba:
                if self.suya.carpeta(compu).is_dir():
                    despedida = {**de_la_compu(compu), "ahora_es": hoy}
                    estados.dejar(self.trabajo, self.suya.equipo, acceso.llave, despedida, ahora())
        except OSError as error:
            publicado = no_se_escribio(error, self.suya.carpeta(hoy))
            # En la siguiente vuelta se intenta otra vez, aunque nada haya cambiado.
            self.algo_espera = True
        return {**mio, "respuestas": mandadas}, publicado

    def _en_otros_anos(self) -> list[dict[str, Any]]:
        """Lo que las demás dejaron en los otros años que se llevan: lo que se aplicó es de todos."""
        suya, otros = self.suya, [uno for uno in alta.abiertos(self.trabajo) if uno != self.ejercicio]
        return [
            una
            for ano in otros
            for una in estados.los_de_antes(self.trabajo, suya.acceso.llave, suya.huella, ano, suya.mias)
        ]

    def olvidar(self, otras: list[dict[str, Any]]) -> None:
        """De lo que ya se aplicó no queda cuánto se tardó nadie; al mes se quita."""
        hechas = {una["compu"]: una.get("hechas") or {} for una in otras}
        hace_un_mes, tenian = en_texto(time.time() - 30 * DIA), False
        with DEL_EQUIPO.cambiar(self.trabajo) as dato:
            for rid, una in list(dato["mandadas"].items()):
                fin = hechas.get(una["para"], {}).get(rid)
                if fin and fin["fecha"] < hace_un_mes:
                    del dato["mandadas"][rid]
                elif fin:
                    tenian = any([una.pop(campo, None) is not None for campo in TIEMPO]) or tenian
                    if fin.get("estado") == "no_aplicada" and una["ejercicio"] != self.ejercicio:
                        # De un legajo que allá sigue cerrado sólo se sabe por este año: en el suyo se le esperaría para siempre.
                        una["negada"] = fin.get("razon")
            # La que vale en todas las compus sigue diciendo de quién es.
            viejas = {
                rid
                for rid, una in dato["aplicadas"].items()
                if una["fecha"] < hace_un_mes and not {"por_decir", "decision"} & una.keys()
            }
            if viejas:
                # La que alguien sigue dejando dicha se aplicaría otra vez.
                siguen = {
                    una.get("rid") for otra in [*otras, *self._en_otros_anos()] for una in otra.get("respuestas") or []
                }
                for rid in viejas - siguen:
                    del dato["aplicadas"][rid]
        if tenian:
            DEL_EQUIPO.olvidar_el_anterior(self.trabajo)

    # ---- Lo que le contestaron ----

    def _cuenta_de(self, decision: dict[str, Any]) -> dict[str, Any] | None:
        """De quién es; None si todavía no se sabe."""
        if self.falta_la_nube:
            return None
        from cimientos.nube import firmas

        try:
            suya = firmas.de_quien(self.suya.acceso, huella(decision), decision["quien"])
        except Falla:
            self.falta_la_nube = True
            return None
        de = decision.get("cuenta")
        if suya and isinstance(de, dict) and de.get("id") not in (None, suya["id"]):
            # Alguien más la registró: la de quien la decidió todavía no llega.
            suya = None
        # Ésta todavía no llega a la nube, o no la mandó nadie: no detiene a las demás.
        self.algo_espera = self.algo_espera or suya is None
        return suya

    def _ya_se_fue(self, decision: dict[str, Any]) -> bool:
        """La mandó quien después perdió su acceso. Mientras no se diga que no se aplicó, desde otra compu nadie más lo contesta."""
        if self.falta_la_nube or decision["de"] not in compus_sin_acceso(self.suya.acceso.llave):
            return False
        from cimientos.nube import firmas

        try:
            suya = firmas.de_quien(self.suya.acceso, huella(decision), decision["quien"], aunque_se_fue=True)
        except Falla:
            self.falta_la_nube = True
            return False
        return suya is not None and suya["id"] == (decision.get("cuenta") or {}).get("id", suya["id"])

    def _anotar(self, decision: dict[str, Any], hecha: dict[str, Any]) -> dict[str, Any]:
        with DEL_EQUIPO.cambiar(self.trabajo) as dato:
            dato["aplicadas"][decision["rid"]] = {**hecha, "ejercicio": decision["ejercicio"], "fecha": ahora()}
        return {**hecha, "compu": decision["de"], "rid": decision["rid"]}

    def _es_para_esta(self, una: dict[str, Any], otra: dict[str, Any]) -> bool:
        """Nadie contesta desde la carpeta de otra, ni lo que se contestó en otra auditoría."""
        es_suya = (una["de"], una.get("auditoria")) == (otra["compu"], self.suya.huella)
        if not es_suya or una["para"] not in self.suya.mias or una.get("negada"):
            return False
        # Lo de otro año que sigue abierto se aplica en la vuelta de ese año.
        if una["ejercicio"] != self.ejercicio and una["ejercicio"] in alta.abiertos(self.trabajo):
            return False
        espera = self._llego_antes_que_su_cambio(una)
        self.algo_espera = self.algo_espera or espera
        return not espera

    def _llego_antes_que_su_cambio(self, una: dict[str, Any]) -> bool:
        """
        Se decidió con un cambio abierto en un legajo cerrado, y aquí ese cambio todavía no llega o no se junta. Al mes ya no se le
        espera, ni si la carpeta de ese año no está en esta compu: mientras, quien abrió el cambio no lo puede terminar.
        """
        hace_un_mes = en_texto(time.time() - 30 * DIA)
        if not una.get("cambio") or una["fecha"] < hace_un_mes or una["ejercicio"] not in alta.anos(self.trabajo):
            return False
        este = avance.leer(self.trabajo, una["ejercicio"])
        if avance.sigue_abierto(este) or legajo.llego(este["legajo"], una["cambio"]):
            return False
        return not sin_su_carpeta(self.trabajo, una["ejercicio"], self.suya.acceso)

    def aplicar(self, armada: dict[str, Any], otras: list[dict[str, Any]]) -> list[dict[str, Any]]:
        hechas = DEL_EQUIPO.leer(self.trabajo)["aplicadas"]
        para_esta = []
        for otra in otras:
            suyas = [
                una
                for una in otra.get("respuestas") or []
                if sana(una) and una["rid"] not in hechas and self._es_para_esta(una, otra)
            ]
            para_esta += sorted(suyas, key=_cuando)[:DE_CADA_UNA]
            self.algo_espera = self.algo_espera or len(suyas) > DE_CADA_UNA
        if not para_esta:
            return []
        if not hay_persona():
            # Sin la aplicación no hay con qué sellarlas: esperan a su vuelta, en lugar de darse por no aplicadas.
            self.algo_espera = True
            return []
        from equipo.decisiones.aplicar import aplicar

        aplicadas = []
        for decision in sorted(para_esta, key=_cuando):
            cuenta = self._cuenta_de(decision)
            if cuenta is None:
                if self._ya_se_fue(decision):
                    suyo = {campo: decision[campo] for campo in ("clase", "id", "eleccion", "quien")}
                    fin = {"estado": "no_aplicada", "razon": SE_FUE.format(decision["quien"])}
                    aplicadas.append(self._anotar(decision, {**suyo, **fin}))
                continue
            como_llego, decision = decision, {**decision, "quien": cuenta["nombre"], "fecha": cuenta["fecha"]}
            try:
                # La de antes pudo contestar lo mismo.
                como_va = self.armar() if aplicadas else armada
                suyo = next((uno for uno in como_va["papeles"] if uno["id"] == decision["id"]), {})
                otra_vez = decision["eleccion"] == "aprobar" and quien_aprobo.nadie_lo_sabe(self.suya, suyo)
                hecha = aplicar(self.trabajo, decision, cuenta, como_va, otra_vez)
            except (Falla, OSError):
                # Algo no contesta: ésta espera a la siguiente vuelta, y no detiene a las demás.
                self.algo_espera = True
                continue
            if (decision["eleccion"], hecha["estado"]) == ("aprobar", "aplicada"):
                # Con ella, las demás compus saben quién lo aprobó.
                hecha["decision"] = {campo: dicho for campo, dicho in como_llego.items() if campo not in TIEMPO}
            aplicadas.append(self._anotar(decision, hecha))
        return aplicadas

    def _recibir_lecciones(self, otras: list[dict[str, Any]]) -> None:
        anteriores = [str(int(self.ejercicio) - n) for n in range(1, ANTERIORES + 1)]
        for otra in otras:
            # Las de antes se escriben ya cerrado, cuando de ese año las compus no se pasan nada, y son para éste.
            suyas = {anteriores[0]: otra.get("lecciones_de_antes"), **(otra.get("lecciones_de_cada_ano") or {})}
            for ano, dichas in {**suyas, self.ejercicio: otra.get("lecciones")}.items():
                lecciones.recibir(self.trabajo, ano, [dichas] if isinstance(dichas, dict) else [])
        for antes in anteriores:
            if antes in alta.anos(self.trabajo):
                break
            # El último año lo llevó otra compu, y puede no seguir con éste: están en lo que dejó de aquél.
            de_cual = self.suya.acceso.llave, self.suya.huella, antes, self.suya.mias
            if de_ese := estados.como_estan(self.trabajo, self.suya.equipo, *de_cual):
                lecciones.recibir(self.trabajo, antes, [una.get("lecciones") or {} for una in de_ese])
                break

    # ---- Completa ----

    def dar(self, conocida: str | None) -> dict[str, Any]:
        """`conocida` es la firma de lo que la aplicación ya tiene: si es ésa, no se le repite."""
        suya, acceso, firma_de_hoy = self.suya, self.suya.acceso, self.firma()
        nada_nuevo = self.antes.get("firma") == firma_de_hoy
        enteros = self.antes.get("quedaron") == estados.como_quedaron(self.trabajo, self.ejercicio, self.suya.mias)
        if nada_nuevo and enteros and conocida == firma_de_hoy:
            return {
                "publicado": {"ok": True},
                "aplicadas": [],
                "por_decir": por_decir(self.trabajo),
                "firma": firma_de_hoy,
            }
        de_cual = acceso.llave, suya.huella, self.ejercicio, suya.mias
        # A quien apenas se une todavía no le contaba nada.
        ya_contaban = estados.los_de_antes(self.trabajo, *de_cual) if self.antes else []
        como_estan = estados.como_estan(self.trabajo, suya.equipo, *de_cual)
        self.algo_espera = quien_aprobo.comprobar(suya, ya_contaban, como_estan) or suya.sin_bajar(estados.ESTADO)
        otras = estados.como_cuentan(self.trabajo, acceso.llave, self.ejercicio, suya.mias, como_estan)
        estados.decirle_al_asistente(self.trabajo, self.ejercicio, otras)
        if not nada_nuevo:
            usan = [
                {**uno, "de": otra.get("persona") or ""}
                for otra in otras
                for uno in otra.get("se_usan") or []
                if isinstance(uno, dict)
            ]
            apartados.decir_los_de_otras(self.trabajo, self.ejercicio, usan)
            self._recibir_lecciones(otras)
        armada = self.armar()
        aplicadas = [] if nada_nuevo else self.aplicar(armada, otras)
        self.olvidar(otras)
        mio, publicado = self.publicar(self.armar() if aplicadas else armada, como_estan)
        self._guardar(firma_de_hoy)
        pasadas = DEL_EQUIPO.leer(self.trabajo)["pasadas"]
        espera = armar_espera(
            self.ejercicio,
            mio,
            sin_lo_que_salio(self.trabajo, self.ejercicio, otras),
            pasadas,
            cambiado(self.trabajo, self.ejercicio),
            sin_valer.lo_de(self.trabajo, self.ejercicio, mio, otras),
        )
        return {
            "publicado": publicado,
            "aplicadas": aplicadas,
            "por_decir": por_decir(self.trabajo),
            "espera": espera,
            "firma": firma_de_hoy,
        }


def dar(
    trabajo: Path, acceso: Acceso, fila: list[entradas.Entrada], conocida: str | None = None
) -> dict[str, Any] | None:
    """None si esa auditoría no la llevan varias."""
    suya = auditoria(trabajo, acceso)
    if suya is None:
        return None
    with turno(trabajo, 5):
        return {**_Vuelta(suya, fila).dar(conocida), "por_juntar": por_juntar(suya)}


def publicar(trabajo: Path, acceso: Acceso, *, sin_nube: bool = False) -> dict[str, Any]:
    """`sin_nube`: acaba de no contestar, y no se le espera otra vez."""
    suya = auditoria(trabajo, acceso)
    if suya is None:
        return {"ok": False, "razon": "sin_equipo"}
    try:
        with turno(trabajo, 5):
            vuelta = _Vuelta(suya, entradas.todas())
            vuelta.falta_la_nube = sin_nube
            return vuelta.publicar(vuelta.armar())[1]
    except Ocupado:
        return OCUPADA
