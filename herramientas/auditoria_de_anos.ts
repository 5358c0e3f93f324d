// La auditoría de ejemplo después de varios años: 300 papeles y sus corridas en cada uno, todos con su sello.
import { programa, python } from '../plugin/de-prueba.ts';

/** Los papeles de cada año, y las veces que se hizo cada uno; ya aprobados. El último año es el que sigue abierto. */
const LLENAR = `
import json, os, sys
from pathlib import Path
from expediente import alta, avance, sellos
trabajo, anos = Path(sys.argv[1]), int(sys.argv[2])
AYER = 1_700_000_000
def corrida(ano, n):
    id = f"{ano}{n // 25 % 12 + 1:02}{n % 25 + 1:02}-{n:06}"
    casa = trabajo / "_control" / "corridas" / id
    casa.mkdir(parents=True)
    estado = {"id": id, "estado": "terminada", "ejercicio": str(ano), "rubro": "900", "papel": f"Cédula {n % 300}",
              "inicio": f"{ano}-11-03T18:00:00.000Z", "fin": f"{ano}-11-03T18:25:00.000Z", "esfuerzo": "max"}
    (casa / "estado.json").write_text(json.dumps(estado, indent=1, ensure_ascii=False), "utf-8")
    os.utime(casa / "estado.json", (AYER, AYER))
    return id
def papel(ano, n, suya):
    cual = {"rubro": "900", "papel": f"Cédula {n}", "corrida": suya, "quien": "Jorge Medina", "pendientes": []}
    firma = {"fecha": f"{ano}-11-30T23:00:00.000Z", "fecha_de": "compu", **cual}
    nota = f"Revisado y aprobado por Jorge Medina el 30 de noviembre de {ano}."
    return {"rubro": "900", "nombre": f"Cédula {n}", "estado": "revisado", "desde": firma["fecha"], "corrida": suya,
            "aprobacion": firma, "nota": nota}
hoy = max(map(int, alta.leer(trabajo)["ejercicios"]))
for ano in range(hoy - anos + 1, hoy + 1):
    corridas = [corrida(ano, n) for n in range(520)]
    papeles = [papel(ano, n, corridas[n]) for n in range(300)]
    with alta.ALTA.cambiar(trabajo) as suya:
        suya["ejercicios"].setdefault(str(ano), {"carpetas": {}, "espejos": {}})
    with avance.AVANCE.cambiar(trabajo) as todo:
        suyo = todo["ejercicios"].setdefault(str(ano), {"rubros": [], "papeles": []})
        suyo["rubros"].append({"clave": "900", "nombre": "Las demás"})
        suyo["papeles"] += papeles
        if ano < hoy:
            suyo["legajo"] = {"cerrado": f"{ano + 1}-04-30T18:00:00.000Z", "cerro": "Jorge Medina"}
    sellos.solo(trabajo, "aprobar", *({"ejercicio": str(ano), "aprobacion": uno["aprobacion"], "nota": nota,
                                        "entregado": {}} for uno in papeles for nota in ("Otra vez.", uno["nota"])))
    if ano < hoy:
        sellos.solo(trabajo, "cerrar", {"ejercicio": str(ano), "legajo": suyo["legajo"]})`;

/** Contesta su carpeta de trabajo. */
export function auditoriaDeAnos(casa: string, anos: number, entorno: NodeJS.ProcessEnv): string {
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', casa], {
    entorno,
  }).dicho;
  const { codigo, salida } = python(['-c', LLENAR, trabajo, String(anos)], { entorno });
  if (codigo !== 0) throw new Error(salida);
  return trabajo;
}
