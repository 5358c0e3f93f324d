/*
 * Checks how four Python readers react when a folder they need cannot be listed. A script builds a
 * small tree in a temporary folder, replaces `os.scandir` with one that fails for chosen folder
 * names, and runs each reader under four conditions. The answers return as one JSON object that is
 * compared whole.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../de-prueba.ts';

// The lambdas in `USOS` read nothing until called, so reassigning `negadas` between calls changes
// what the next one meets. Folders are matched by their last name only, and permissions on disk
// are not touched. The system folders are denied in the two middle rounds, so the `Bancos` answers
// also show that they stop nothing.
test('una carpeta que no se deja leer no se toma por vacía; la que se fue, la del sistema o la que al asistente se le cierra no detienen nada', () => {
  const guion = `
import json, os
from pathlib import Path
from equipo.comparacion.parejas import del_equipo
from equipo.entre_compus.estados import como_quedaron
from expediente import Falla, alcance
from papeles.instructivos import de_la_auditoria
casa, negadas = Path.cwd(), {}
for uno in (
    "equipo/Bancos/Arqueo.xlsx", "entregas/500/2026/Arqueo.xlsx", "instructivos/Arqueo.md",
    "_control/de_otras/2026-aaaabbbbcccc.json", "equipo/System Volume Information/x", "equipo/.Trash-1000/x",
):
    (casa / uno).parent.mkdir(parents=True, exist_ok=True)
    (casa / uno).touch()
(casa / "equipo/rota").symlink_to("nada")
leer = os.scandir
def scandir(ruta="."):
    if error := negadas.get(os.path.basename(ruta)):
        raise error(13, "no", str(ruta))
    return leer(ruta)
os.scandir = scandir
USOS = {
    "Bancos": lambda: del_equipo(casa / "equipo", "2026", set()),
    "2026": lambda: alcance.ya_se_entrego(casa, "2026", {"papeles": []}) or [],
    "instructivos": lambda: de_la_auditoria(casa),
    "de_otras": lambda: como_quedaron(casa, "2026", ()),
}
def hay(uso):
    try:
        return bool(uso())
    except Falla as falla:
        return str(falla)
dichos = {}
for carpeta, uso in USOS.items():
    dichos[carpeta] = [hay(uso)]
    for error in (PermissionError, FileNotFoundError):
        negadas = {carpeta: error, "System Volume Information": PermissionError, ".Trash-1000": PermissionError}
        dichos[carpeta].append(hay(uso))
    os.environ["VAREMO_BORRADORES"], negadas = str(casa), {carpeta: PermissionError}
    dichos[carpeta].append(hay(uso))
    del os.environ["VAREMO_BORRADORES"]
    negadas = {}
print(json.dumps(dichos))`;
  // The temporary folder is the working directory, which the script takes as `casa`. A traceback
  // would land in `salida` and make the parse below fail.
  const { salida } = python(['-c', guion], { cwd: carpetaPasajera() });
  const no = (carpeta: string) =>
    `La carpeta “${carpeta}” no se dejó leer: revisa su permiso y vuelve a intentarlo.`;
  const CARPETAS = ['Bancos', '2026', 'instructivos', 'de_otras'];
  // The four positions are: readable, permission denied, folder gone, and permission denied with
  // `VAREMO_BORRADORES` set. Only the second one must raise the phrase.
  assert.deepEqual(
    JSON.parse(salida),
    Object.fromEntries(CARPETAS.map(una => [una, [true, no(una), false, false]])),
  );
});
