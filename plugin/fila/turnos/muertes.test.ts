/*
 * Kills a process at one counted disk change per run, moving the death one change later each time,
 * and checks that the paper still ends up finished and delivered exactly once. The Node side only
 * lays out a temporary folder and reads an exit code; the work is in the embedded texts: a startup
 * module that arms the death, a shell script that plays the assistant, and a Python driver that
 * forks the runs, lets the queue recover and inspects what was left on disk.
 */
import assert from 'node:assert/strict';
import { chmodSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { python } from '../../de-prueba.ts';

// Mata a un proceso justo antes del cambio número N que haga en el disco, o de abrir a otro. Así se prueba
// cada instante en que algo puede quedar a medias.
const MORIR = `
import os, signal, sys

def morir_en(faltan):
    def contar(evento, args):
        nonlocal faltan
        if evento in ("os.rename", "os.remove", "os.link", "os.mkdir", "subprocess.Popen") or (
            evento == "open" and isinstance(args[2], int) and args[2] & (os.O_WRONLY | os.O_RDWR)
        ):
            faltan -= 1
            if faltan == 0:
                os.mkdir(os.environ["MURIO"])
                os.kill(os.getpid(), signal.SIGKILL)
    sys.addaudithook(contar)

# Python corre este módulo al nacer: así le toca también a quien hace el papel.
if "MUERE" in os.environ and "corrida.py" in sys.orig_argv[1]:
    morir_en(int(os.environ["MUERE"]))
`;

/**
 * Draining stdin first lets the caller finish writing its input. The two texts are fixed because
 * the driver compares the delivered files with them word for word.
 */
const ASISTENTE = `#!/bin/sh
cat > /dev/null
cd "$VAREMO_TRABAJO"
echo 'Las cifras' > "_control/corridas/$VAREMO_CORRIDA/mesa/REVISION_Bancos.md"
echo 'El papel' > "_control/corridas/$VAREMO_CORRIDA/mesa/Bancos (AGENTE).md"
echo '{"type": "result", "result": "Listo."}'
`;

/**
 * Each round forks six probar calls, each with its own folder and queue. The death is armed inside
 * a further fork, by hook or through MUERE, so the process that goes on calling despachar is not
 * the one killed. A folder under casa records that run n really died; a round with fewer than six
 * of them has gone past the last change. With 20 changes, rounds 1-6, 7-12 and 13-18 all die,
 * 19-24 records two, and n ends at 20, above the 15 required.
 */
const PROBAR = `
import json, os, sys, time, traceback
from pathlib import Path
from expediente import alta, avance
from sitecustomize import morir_en
from fila.turnos import cambios, lanzar, pase, procesos  # Antes de que alguien muera.

casa = Path(sys.argv[1])

def preparar(lugar):
    for una in ("cliente", "equipo"):
        (lugar / una).mkdir(parents=True)
    trabajo = lugar / "trabajo"
    datos = {"empresa": "Añil", "ejercicio": "2026", "trabajo": str(trabajo)}
    assert alta.guardar({**datos, "cliente": str(lugar / "cliente"), "equipo": str(lugar / "equipo")})["guardado"]
    with avance.cambiar(trabajo, "2026") as del_ano:
        avance.agregar_rubro(del_ano, "500", "Bancos")
        avance.agregar_papel(del_ano, "500", "Bancos")
    sesion = {"ajustes": {"sandbox": {}}, "entorno": {}}
    lista = {"aplicacion": [], "auditorias": [{"trabajo": str(trabajo), "carpetas": [], "sesion": sesion}]}
    (lugar / "vedado.json").write_text(json.dumps(lista))
    return trabajo

def aparte(hacer):
    """En otro proceso. Contesta si acabó bien."""
    hijo = os.fork()
    if hijo == 0:
        try:
            hacer()
            os._exit(0)
        except BaseException:
            traceback.print_exc()
            os._exit(1)
    return hijo

def probar(quien, n):
    lugar = casa / f"{quien}-{n}"
    trabajo, fila, murio = preparar(lugar), lugar / "fila", lugar / "murio"
    os.environ.update(
        VAREMO_FILA=str(fila), VAREMO_VEDADO_AL_DIA=str(lugar / "vedado.json"), MURIO=str(murio)
    )
    def pedir():
        if quien == "la fila":
            morir_en(n)
        else:
            os.environ["MUERE"] = str(n)
        lanzar.lanzar_papel(trabajo, "Bancos")
    os.waitpid(aparte(pedir), 0)
    if murio.exists() and not list(fila.glob("*.json")):
        lanzar.lanzar_papel(trabajo, "Bancos")  # No alcanzó a entrar, y a quien lo pidió no le contestaron.
    hasta = time.monotonic() + 60
    while list(fila.glob("*.json")):
        assert time.monotonic() < hasta, f"{quien} {n}: no acaba"
        pase.despachar()
        time.sleep(0.02)
    (papel,) = avance.leer(trabajo, "2026")["papeles"]
    estados = {}
    for estado in trabajo.glob("_control/corridas/*/estado.json"):
        estados[estado.parent.name] = json.loads(estado.read_text())
    como = f"{quien} {n}: {papel} {estados}"
    hechas = [corrida for corrida, estado in estados.items() if estado["estado"] == "terminada"]
    assert papel["estado"] == "por_calificar" and hechas == [papel["corrida"]], como
    assert all(e["estado"] == "terminada" or e["siguio_en"] in estados for e in estados.values()), como
    entregado = {e.name: e.read_text() for e in trabajo.glob("entregas/500 BANCOS/2026/*")}
    assert entregado == {"Bancos (AGENTE).md": "El papel\\n", "REVISION_Bancos.md": "Las cifras\\n"}, como
    assert not list(trabajo.glob("_control/corridas/*/antes")), f"{como}: se entregó dos veces"
    (casa / quien / str(n)).mkdir(parents=True) if murio.exists() else None

JUNTOS = 6
for quien in ("la fila", "quien lo hace"):
    n, murieron = 0, JUNTOS
    while murieron == JUNTOS:
        hijos = [aparte(lambda n=n + i: probar(quien, n)) for i in range(1, JUNTOS + 1)]
        assert not any([os.waitpid(hijo, 0)[1] for hijo in hijos])
        murieron = sum((casa / quien / str(n + i)).exists() for i in range(1, JUNTOS + 1))
        n += murieron
    print(quien, n)
    assert n > 15, f"casi no se mató a {quien}"
`;

test('muera quien muera, y en el instante que sea, el papel se hace y se entrega una sola vez', () => {
  const casa = carpetaPasajera();
  const asistente = join(casa, 'asistente');
  // The file name matters: Python imports sitecustomize by itself at startup when it is on the
  // path, so a new corrida.py process arms its own death. A fork does not start Python again,
  // which is why the driver calls morir_en by hand. Making the marker folder raises an audit event
  // too, but faltan is then 0 and drops to -1, so the hook does not fire twice.
  writeFileSync(join(casa, 'sitecustomize.py'), MORIR);
  writeFileSync(asistente, ASISTENTE);
  // The script is run through its shebang, and a file written by writeFileSync has no execute bit.
  chmodSync(asistente, 0o755);
  const { codigo, salida } = python(['-c', PROBAR, casa], {
    entorno: {
      PYTHONPATH: `${casa}:${join(RAIZ, 'plugin')}`,
      VAREMO_CLAUDE: asistente,
      VAREMO_AGENTES: '2',
    },
  });
  // A failed assert in a fork becomes exit status 1, which the driver's own assert turns into a
  // failing exit code here.
  assert.equal(codigo, 0, salida);
});
