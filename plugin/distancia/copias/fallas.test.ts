// Lo que le pasa a una copia cuando algo falla, o cuando otra compu del despacho la manda mal a propósito.
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { lstatSync, readdirSync, readFileSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { pythonAparte } from '../../de-prueba.ts';
import type { Dicho } from '../../equipo/de-prueba.ts';
import { aDistancia, aprobarBancos } from '../decisiones/de-prueba.ts';

const casa = carpetaPasajera();
const { laQueLlevaLuis, quienMira } = aDistancia(casa);
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
  nube.datos.despacho.copia = true;
});
after(() => nube.cerrar());

async function unaCopia(prueba: string) {
  const luis = await laQueLlevaLuis(prueba);
  const julian = await quienMira(luis, 'nube-socio.json');
  const publicar = () => luis.correr('vista.py', ['publicar', '--json', '--trabajo', luis.trabajo]);
  /** La suya, entre las de las demás pruebas. */
  const laSuya = ({ vistas }: Dicho): Dicho =>
    vistas?.find((una: Dicho) => una.nombre === luis.empresa);
  const preguntas = async () =>
    laSuya(await julian.vista('bajar'))?.resumen.te_espera.contestar as number | undefined;
  const preguntar = (cuantas: number) =>
    luis.escribir('preguntas.json', {
      preguntas: Array.from({ length: cuantas }, (_, n) => ({
        id: `Q${n + 1}`,
        tipo: 'si_no',
        estado: 'abierta',
        titulo: 'Caja',
        pregunta: `${n} `.repeat(900),
      })),
    });
  const conPython = (guion: string, de: { entorno: NodeJS.ProcessEnv }, ...args: string[]) =>
    pythonAparte(['-c', guion, ...args], { entorno: de.entorno });
  return { conPython, julian, laSuya, luis, preguntar, preguntas, publicar };
}

/** Con la llave del despacho, y su propia idea de cómo es una copia. */
const MANDAR_MAL = `
import sys
from pathlib import Path
from distancia.copias import contenido, publicar
from distancia.copias.paquete import Archivo
armar, encabezado = contenido.armar, publicar.encabezado
if sys.argv[2] == "encabezado":
    publicar.encabezado = lambda *de: {**encabezado(*de), "compu": "la mía"}
elif sys.argv[2] == "resumen":
    contenido.armar = lambda *de: [Archivo("RESUMEN.json", "resumen", b'{"fechas": 3}')]
else:
    contenido.armar = lambda *de: [*armar(*de), *(Archivo(f"N{n}.md", "nota", bytes(2**19)) for n in range(513))]
print(publicar.publicar([Path(sys.argv[1])], True))
`;

test('una copia mal hecha no deja a los demás sin su lista, ni les llena el disco', async () => {
  const { conPython, julian, luis, preguntar, preguntas, publicar } = await unaCopia('mal');
  for (const como of ['encabezado', 'resumen', 'enorme']) {
    const { salida } = await conPython(MANDAR_MAL, luis, luis.trabajo, como);
    assert.doesNotMatch(salida, /error/);
    // Se sigue viendo la buena.
    assert.equal(await preguntas(), 0, como);
  }
  assert.ok(
    Number(execFileSync('du', ['-sk', julian.vistas], { encoding: 'utf8' }).split('\t')[0]) < 2000,
  );
  preguntar(2);
  await publicar();
  assert.equal(await preguntas(), 2);
});

test('con un tubo en lugar de un registro, su copia espera y las demás salen', async () => {
  const { luis } = await unaCopia('tubo');
  const otra = await unaCopia('otra');
  execFileSync('mkfifo', [join(luis.trabajo, '_control/mejoras.jsonl')]);
  const ambas = ['--json', '--trabajo', luis.trabajo, '--trabajo', otra.luis.trabajo];
  await luis.correr('auditorias.py', ['anunciar', ...ambas]);
  const { auditorias = [] } = await luis.correr('vista.py', ['publicar', ...ambas], {
    muere: 60_000,
  });
  assert.deepEqual(
    auditorias.map(({ error }: Dicho) => error),
    ['mejoras.jsonl no es un archivo: aquí no se lee.', undefined],
  );
});

test('si la copia nueva no cabe en el disco, se ve la de antes', async () => {
  const { conPython, julian, laSuya, preguntar, preguntas, publicar } = await unaCopia('lleno');
  preguntar(9);
  await publicar();
  const { salida } = await conPython(
    `
import json, resource
from distancia.copias.bajar import bajar
resource.setrlimit(resource.RLIMIT_FSIZE, (6000, 6000))
print(json.dumps(bajar()))
`,
    julian,
  );
  const dicho = JSON.parse(salida.trim().split('\n').at(-1)!);
  assert.equal(laSuya(dicho).resumen.te_espera.contestar, 0);
  assert.deepEqual(readdirSync(join(julian.vistas, '.armando')), []);
  assert.equal(await preguntas(), 9);
});

test('la copia que cambia mientras se baja por primera vez se ve, sin bajar otra vez lo que ya llegó', async () => {
  const { conPython, julian, laSuya } = await unaCopia('cambia');
  rmSync(julian.vistas, { recursive: true, force: true });
  const { salida } = await conPython(
    `
import json
from distancia.copias import bajar
pedir, pedidas = bajar.pedir, []
def cambia(acceso, ruta, cuerpo):
    piezas = cuerpo.get("piezas")
    if piezas and piezas != [bajar.MANIFIESTO]:
        pedidas.append(piezas[0])
        if len(pedidas) == 2:
            return {"cambio": True, "piezas": {}}
        cuerpo = {**cuerpo, "piezas": piezas[:1]} if len(pedidas) == 1 else cuerpo
    return pedir(acceso, ruta, cuerpo)
bajar.pedir = cambia
print(json.dumps({**bajar.bajar(), "pedidas": pedidas}))
`,
    julian,
  );
  const dicho = JSON.parse(salida.trim().split('\n').at(-1)!);
  assert.ok(dicho.vistas.every(({ error }: Dicho) => !error));
  assert.ok(laSuya(dicho));
  const [primera, ...despues] = dicho.pedidas;
  assert.ok(despues.length > 1 && !despues.includes(primera));
});

test('con el disco lleno en la compu que la lleva, su copia sale igual', async () => {
  const { conPython, luis, preguntar, preguntas } = await unaCopia('sin espacio');
  rmSync(join(luis.trabajo, '_control/fuentes_copia.json'), { force: true });
  preguntar(3);
  await conPython(
    `
import resource, sys
from pathlib import Path
from distancia.copias.publicar import publicar
resource.setrlimit(resource.RLIMIT_FSIZE, (0, 0))
publicar([Path(sys.argv[1])], True)
`,
    luis,
    luis.trabajo,
  );
  assert.equal(await preguntas(), 3);
});

test('la llave que esta compu ya no usa no vuelve a valer porque lo que recuerda no se deje leer un momento', async () => {
  const { conPython, julian } = await unaCopia('recuerda');
  nube.falla = 'sin-nube';
  const { id } = await julian.decidir(aprobarBancos);
  nube.falla = 'bien';
  const { salida } = await conPython(
    `
from cimientos.nube.acceso import leer
from distancia.copias import epoca
from expediente import Falla
suyo, archivo = leer(), epoca._archivo()
epoca.exigir(suyo._replace(llave="otro despacho"), 3)
aparte = archivo.rename(archivo.with_name("aparte"))
archivo.symlink_to(archivo)
try:
    print("vale", epoca.exigir(suyo._replace(llave="otro despacho"), 2))
except Falla as falla:
    print(falla)
print(archivo)
`,
    julian,
  );
  const [dicho, archivo] = salida.trim().split('\n');
  assert.match(dicho!, /No se pudo leer|es una liga/);
  // Lo que se decidió sin internet no se da por perdido: sale cuando se pueda leer.
  assert.ok((await julian.mias()).error);
  renameSync(join(archivo!, '../aparte'), archivo!);
  assert.equal((await julian.como(id)).estado, 'por_aplicar');
});

test('de lo que un momento no se deja leer de las copias no se dice que ya no esté, ni se olvida', async () => {
  const { julian } = await unaCopia('momento');
  const sinLeer = async (ruta: string, hacer: () => Promise<Dicho>) => {
    renameSync(ruta, `${ruta}.aparte`);
    symlinkSync(ruta, ruta);
    const dicho = await hacer();
    assert.ok(lstatSync(ruta).isSymbolicLink(), 'nadie le escribió encima');
    renameSync(`${ruta}.aparte`, ruta);
    return dicho;
  };
  const avance = join(julian.carpeta, '_control/avance.json');
  const { error } = await sinLeer(avance, () => julian.decidir(aprobarBancos));
  assert.equal(error, 'Vuelve a abrir la copia de esa auditoría.');
  // Ahí dice qué papeles se pidieron de cada copia: sin ella no se borrarían con la suya.
  const bajada = await sinLeer(join(julian.vistas, '.bajadas.json'), () => julian.vista('bajar'));
  assert.match(bajada.error, /bajadas/);
  assert.equal((await julian.decidir(aprobarBancos)).error, undefined);
});

/** El mismo papel, un año después. */
const OTRO_ANO = `
import sys
from pathlib import Path
from openpyxl import Workbook
from expediente import avance
from papeles.hechura import corridas, entregas
trabajo, corrida, nombre = Path(sys.argv[1]), "20271009-170000", "Bancos 2027 (AGENTE).xlsx"
mesa = entregas.mesa(trabajo, corrida)
mesa.mkdir(parents=True)
Workbook().save(mesa / nombre)
corridas.anotar(trabajo, corrida, ejercicio="2027", rubro="500", papel="Bancos", entrega=[f"entregas/{nombre}"])
entregas.entregar(trabajo, corrida, [nombre], "entregas")
with avance.cambiar(trabajo, "2027") as del_ano:
    avance.agregar_rubro(del_ano, "500", "Bancos")
    avance.agregar_papel(del_ano, "500", "Bancos", estado="listo", corrida=corrida)
`;

test('de cada año se pide su papel, y uno que se cortó al llegar no se queda en claro', async () => {
  const { conPython, julian, luis, publicar } = await unaCopia('años');
  const alta = luis.leer('alta.json');
  alta.ejercicios[2027] = alta.ejercicios[2026];
  luis.escribir('alta.json', alta);
  await conPython(OTRO_ANO, luis, luis.trabajo);
  await luis.correr('auditorias.py', ['anunciar', '--trabajo', luis.trabajo, '--json']);
  await publicar();
  const { vistas } = await julian.vista('bajar');
  const suyas = vistas.filter((una: Dicho) => una.nombre === luis.empresa);
  const llegaron: string[] = [];
  for (const { carpeta, empresa, compu } of suyas) {
    const [{ id }] = JSON.parse(readFileSync(join(carpeta, 'calculado/entregas.json'), 'utf8'));
    const cual = ['--empresa', empresa, '--compu', compu, '--papel', id];
    const pedido = await julian.vista('pedir', ...cual);
    const informar = ['informar', '--json', '--en-uso', 'si', '--version', '0.1.0'];
    const { pedidos } = await luis.correr('equipo.py', informar);
    const servir = ['servir', '--desde', '-', '--json', '--trabajo', luis.trabajo];
    await luis.correr('vista.py', servir, { entrada: pedidos });
    // Se apaga con el papel a medio guardar.
    const cortar = `
import os, sys
from pathlib import Path
from distancia.copias.papeles import como_va
Path.chmod = lambda *_: os._exit(9)
como_va(sys.argv[1])`;
    assert.equal((await conPython(cortar, julian, pedido.id)).codigo, 9);
    await julian.vista('bajar');
    assert.equal(readdirSync(join(julian.vistas, 'papeles')).length, llegaron.length);
    llegaron.push((await julian.vista('papel', '--pedido', pedido.id)).ruta);
  }
  assert.deepEqual(
    llegaron.map(ruta => ruta.split('/').at(-1)),
    ['Bancos (copia para revisar).xlsx', 'Bancos 2027 (copia para revisar).xlsx'],
  );

  // La copia del año cerrado se va con su papel, no con el que se está revisando del que sigue.
  const { despacho } = nube.datos;
  const [{ empresa, compu }] = suyas;
  despacho.copias![`${empresa}-2026-${compu}`]!.cerrado = '2026-01-01T00:00:00.000Z';
  await julian.vista('bajar');
  assert.deepEqual(readdirSync(join(julian.vistas, 'papeles')), [
    'Bancos 2027 (copia para revisar).xlsx',
  ]);
  const siguen = Object.values(despacho.papeles ?? {}).filter(uno => uno.empresa === empresa);
  assert.deepEqual(
    siguen.map(({ ejercicio }) => ejercicio),
    ['2027'],
  );
});

test('del papel que alguien sacó de su carpeta no sale su nota de revisión en su lugar', async () => {
  const { salida } = await pythonAparte([
    '-c',
    `
import json, sys
from pathlib import Path
from cimientos.nube.cual import Cual
from distancia.copias.entregas import todas
from distancia.copias.inventadas import dejar
from expediente import avance
trabajo = Path(sys.argv[1])
dejar(trabajo, "", "2026")
next(trabajo.glob("entregas/*/2026/Revisión de bancos (AGENTE).xlsx")).unlink()
papeles = [uno for uno in avance.leer(trabajo, "2026")["papeles"] if "banc" in uno["nombre"]]
print(json.dumps([una.ruta.name for una in todas(trabajo, "llave", Cual("empresa", "2026"), papeles)]))`,
    carpetaPasajera(),
  ]);
  assert.deepEqual(JSON.parse(salida), [
    'Conciliación bancaria (AGENTE).xlsx',
    'REVISION_Conciliación bancaria.md',
  ]);
});
