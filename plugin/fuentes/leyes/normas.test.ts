import assert from 'node:assert/strict';
import {
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { ultimoJson } from '../../../app/cimientos/programas/principal/respuesta.ts';
import { resumir } from '../../../app/fuentes/leyes/comun/resumen.ts';
import { abrirPaginas, type FALLAS, type Paginas } from '../../../suplentes/leyes/servidor.ts';
import { python, pythonAparte } from '../../de-prueba.ts';

/**
 * Every call to biblioteca leaves its server here, so the hook closes them together at the end,
 * even when a test stopped halfway at a failed assertion.
 */
const abiertas: Paginas[] = [];
after(() => Promise.all(abiertas.map(una => una.cerrar())));

/**
 * Joining the path does not create the folder: the first revisar has to start with no library
 * there. Later calls reuse the same base and server, which is how a test plays several days in a
 * row.
 */
async function biblioteca(como: Parameters<typeof abrirPaginas>[0] = {}) {
  const paginas = await abrirPaginas(como);
  abiertas.push(paginas);
  const base = join(carpetaPasajera(), 'normas');
  const leer = (archivo: string) => readFileSync(join(base, archivo), 'utf8');
  return {
    paginas,
    base,
    leer,
    // Read from disk on each call, so a value kept in a variable is a snapshot that can be
    // compared with the index after later runs.
    indice: () => JSON.parse(leer('INDICE.json')).normas,
    // Extra arguments go after the defaults, so a second --perfil must win over fiscal for the
    // jurisprudence test to work. The exit code has to be 0 even when pages fail: those failures
    // are read from the reply, in sin_revisar, avisos or faltan. A run meant to die needs
    // pythonAparte directly.
    async revisar(...mas: string[]) {
      const programa = join(RAIZ, 'plugin/programas/normas.py');
      const { codigo, salida } = await pythonAparte(
        [programa, '--base', base, '--perfil', 'fiscal', '--json', ...mas],
        { entorno: { ...paginas.entorno, VAREMO_SITIOS_ESPERA: '1' } },
      );
      assert.equal(codigo, 0, salida);
      // biome-ignore lint/suspicious/noExplicitAny: lo que contesta el programa
      return ultimoJson(salida) as any;
    },
  };
}

test('baja las leyes, al otro día sólo lo que cambió, y dice en qué artículos', async () => {
  const { paginas, base, leer, indice, revisar } = await biblioteca();
  const primera = await revisar('--estados', 'jalisco', '--inicial');
  const lisr = indice()['leyes/lisr'];
  assert.equal(lisr.url, 'https://www.diputados.gob.mx/LeyesBiblio/pdf/LISR.pdf');
  assert.equal(lisr.archivo, 'leyes/lisr/2024-04-01.txt');
  assert.match(leer(lisr.archivo), /^Artículo 27\. Texto de muestra/m);
  // Only keys that begin with leyes or reglamentos are counted, so the entries for states and
  // other sources do not alter the 18.
  assert.equal(
    Object.keys(indice()).filter(clave => /^(?:leyes|reglamentos)/.test(clave)).length,
    18,
  );
  assert.ok(primera.fuentes.diputados.novedades.every((una: { inicial: boolean }) => una.inicial));
  assert.match(primera.tipo_de_cambio.ultimo.tc, /^18\.\d{4}$/);
  assert.deepEqual(JSON.parse(leer('estados/huecos.json')).huecos, [
    {
      estado: 'jalisco',
      nombre: 'Jalisco',
      corto: 'Código Fiscal',
      motivo: 'atrasada',
      fecha: '2023-06-10',
    },
  ]);

  paginas.reformada = true;
  // Emptied in place, because the server holds on to this same array. From here it lists only the
  // second run's requests, and the filter then shows that one document was fetched out of the
  // whole library.
  paginas.pedidas.length = 0;
  const segunda = await revisar('--estados', 'jalisco');
  assert.deepEqual(
    paginas.pedidas.filter(una => /\.(?:pdf|doc)$/.test(una)),
    ['diputados/doc/LISR.doc'],
  );
  assert.equal(segunda.documentos_bajados, 1);
  assert.match(
    readFileSync(segunda.novedades_md, 'utf8'),
    /## Lo que cambió\n\n- \*\*Ley del Impuesto sobre la Renta \(LISR\)\*\*, del .+\. Cambió el artículo 27\. Se agregó el artículo 27-A\. \[Liga oficial\]\(https:\/\/www\.diputados\.gob\.mx\/LeyesBiblio\/pdf\/LISR\.pdf\)\n/,
  );
  // La de antes también se queda.
  assert.equal(readdirSync(join(base, 'leyes/lisr')).length, 2);

  // El de un estado conserva su número aunque ya sea otro: cada mes se vuelve a bajar.
  const todo = JSON.parse(leer('INDICE.json'));
  // The index is edited between runs, which works because each run is a new process that reads it
  // again. With the old download date the next run fetches one document; that renews the date, so
  // the run after it fetches none.
  todo.normas['estados/jalisco/codigo-fiscal'].bajada = '2026-01-01T12:00:00.000Z';
  writeFileSync(join(base, 'INDICE.json'), JSON.stringify(todo));
  assert.equal((await revisar('--estados', 'jalisco')).documentos_bajados, 1);
  const sinNada = await revisar('--estados', 'jalisco');
  assert.deepEqual(
    [sinNada.documentos_bajados, sinNada.novedades_md],
    [0, segunda.novedades_md],
    'siguen las últimas del día, no las primeras',
  );

  // Jalisco is not asked for here, yet its gap must survive from the earlier runs. The list also
  // comes out by name, not in the order of the arguments: Baja California Sur is asked for first
  // and ends up second.
  await revisar('--estados', 'baja-california-sur,baja-california');
  assert.deepEqual(
    JSON.parse(leer('estados/huecos.json')).huecos.map((una: { nombre: string }) => una.nombre),
    ['Baja California', 'Baja California Sur', 'Jalisco'],
  );
});

test('una reforma se cuenta aunque corten su revisión o haya otra ese día, y al otro ya no', async () => {
  const { base, leer, paginas, revisar } = await biblioteca();
  // Without this first run the reformed law would simply be a new one, and there would be no
  // change to tell.
  await revisar();
  paginas.reformada = true;
  // Se corta con la ley ya puesta: donde irían las de los estados no se puede escribir.
  rmSync(join(base, 'estados'), { recursive: true, force: true });
  // An empty file takes the place of the folder, so writing beneath it fails. It is removed after
  // the run so that the next ones can create the folder.
  writeFileSync(join(base, 'estados'), '');
  assert.ok((await revisar('--estados', 'jalisco')).sin_revisar);
  rmSync(join(base, 'estados'));
  // Ages what was already told: the digits stop at the first dash, so 2026-05-03 would become
  // 2020-05-03. Only the first bracket is replaced, which puts the incomplete entry at the head of
  // the list. The list needs at least one entry already, or the trailing comma would make the JSON
  // invalid.
  const alOtroDia = () => {
    const archivo = 'novedades/del_dia.json';
    const dichas = leer(archivo).replace(/"dicha": "\d+/g, '"dicha": "2020');
    // Una a la que le faltan sus datos no detiene la revisión.
    writeFileSync(join(base, archivo), dichas.replace('[', '[{"titulo": "A medias"},'));
  };
  alOtroDia();
  // The reform had not been told when the stamps were aged, so it still counts, and it must stay
  // at 1 through three runs on the same day.
  for (const mas of [[], ['--estados', 'jalisco'], []]) {
    const dicho = await revisar(...mas);
    assert.equal(resumir(dicho, new Date()).novedades, 1);
    assert.match(readFileSync(dicho.novedades_md, 'utf8'), /Cambió el artículo 27\./);
  }
  // Now the reform has been told, so ageing it brings the count to 0, although the file of
  // novelties still describes the change.
  alOtroDia();
  const { novedades, archivo } = resumir(await revisar(), new Date());
  assert.equal(novedades, 0);
  assert.match(readFileSync(archivo!, 'utf8'), /Cambió el artículo 27\./);
});

test('si Varemo se cierra justo al guardar una reforma, la siguiente revisión la cuenta una vez', async () => {
  const { base, paginas, revisar } = await biblioteca();
  await revisar();
  paginas.reformada = true;
  // Two moments of dying: just before the index is saved, and just after. Both use the same
  // folder, so the second round also starts from what the first left behind.
  for (const guarda of ['', 'guardar(suya); ']) {
    // os._exit ends the process at once, with no finally blocks or other cleanup, as a sudden
    // close would. The patch reaches the program because runpy runs it in this same process, where
    // the class is already loaded. Under -c the first argument is "-c"; dropping it leaves the
    // program's path first, as in a normal start.
    const guion = `
import os, runpy, sys
from fuentes.leyes.biblioteca import Biblioteca
guardar = Biblioteca.guardar
def se_cierra(suya):
    ${guarda}os._exit(9)
Biblioteca.guardar = se_cierra
sys.argv[:1] = []
runpy.run_path(sys.argv[0], run_name="__main__")`;
    const programa = join(RAIZ, 'plugin/programas/normas.py');
    const { codigo, salida } = await pythonAparte(
      ['-c', guion, programa, '--base', base, '--perfil', 'fiscal'],
      { entorno: { ...paginas.entorno, PYTHONPATH: `${RAIZ}/plugin:${RAIZ}/plugin/programas` } },
    );
    assert.equal(codigo, 9, salida);
  }
  const dicho = await revisar();
  assert.equal(resumir(dicho, new Date()).novedades, 1);
  assert.match(readFileSync(dicho.novedades_md, 'utf8'), /Cambió el artículo 27\./);
});

test('pase lo que pase con las páginas, siguen las leyes que ya había', async () => {
  const { base, paginas, indice, revisar } = await biblioteca();
  await revisar();
  const antes = indice();
  paginas.reformada = true;
  // Tampoco si lo que no se deja leer un momento es su lista: no está vacía, ni la reforma es una ley nueva.
  const lista = join(base, 'INDICE.json');
  renameSync(lista, `${lista}.aparte`);
  // A link that points to itself exists but fails on reading, which sets it apart from a missing
  // or an empty list. Renaming the saved copy over it replaces the link itself and does not follow
  // it.
  symlinkSync(lista, lista);
  assert.match((await revisar()).sin_revisar, /no se dejaron leer/);
  renameSync(`${lista}.aparte`, lista);
  // Each failure goes with the reason the user should see. The null one gives no reason to match;
  // there the law that was left out must be named in faltan.
  const razones = {
    cambiada: /cambió su página/,
    negada: /no dejó leerla/,
    lenta: /tardó demasiado/,
    gotea: /tardó demasiado/,
    desviada: /manda a otra página/,
    cortada: null,
  } as const;
  for (const [falla, razon] of Object.entries(razones)) {
    // The casts only satisfy the type, since Object.entries widens the keys to string; the value
    // sent is the failure of that round. The reform stays pending throughout, so each round has
    // something to fetch and must still leave the index as it was.
    paginas.fallas = { diputados: falla as 'negada', sat: falla as 'negada', dof: 'cambiada' };
    const dicho = await revisar();
    assert.deepEqual(indice(), antes, falla);
    assert.ok(dicho.fuentes.diputados.avisos.length > 0, falla);
    if (razon) assert.match(dicho.sin_revisar, razon);
    else assert.deepEqual(dicho.fuentes.diputados.faltan, ['Ley del Impuesto sobre la Renta']);
    assert.match(dicho.tipo_de_cambio.ultimo.tc, /^18\./, 'sigue el último que se supo');
  }
  paginas.fallas = {};
  const bien = await revisar();
  // The pending reform arrives once the pages answer again, which shows that the failed rounds did
  // not mark it as done.
  assert.deepEqual([bien.documentos_bajados, bien.fuentes.diputados.faltan], [1, []]);
  // Con media lista, las demás no se revisaron.
  paginas.fallas = { diputados: 'incompleta' };
  assert.ok((await revisar()).fuentes.diputados.faltan.length > 5);
  // De los estados se cuenta cada uno, también los que ya no se intentaron.
  paginas.fallas = { estados: 'negada' };
  const { faltan } = (await revisar('--estados', 'colima,jalisco,puebla,sonora')).fuentes.estados;
  assert.deepEqual([faltan.length, faltan[0]], [4, 'leyes de Colima']);
});

test('lo que llega en lugar de una ley o de su reforma no la da por puesta', async () => {
  const { paginas, indice, revisar } = await biblioteca();
  paginas.fallas = { diputados: 'escaneada' };
  const { avisos, faltan } = (await revisar()).fuentes.diputados;
  assert.equal(faltan.length, 4, 'los reglamentos sólo vienen en PDF');
  assert.match(avisos[0], /no trae texto que se pueda leer/);
  paginas.fallas = {};
  // What could not be read was not recorded as held, so an ordinary run completes it without
  // special arguments.
  assert.deepEqual((await revisar()).fuentes.diputados.faltan, []);
  const antes = indice();
  // Replaces the whole set of failures, so nothing set by an earlier round carries over to the
  // next.
  const con = async (falla: keyof typeof FALLAS) => {
    paginas.fallas = { diputados: falla };
    return revisar();
  };
  // La lista escrita de otro modo es la misma.
  for (const falla of ['en letras', 'con hoy'] as const) {
    const { documentos_bajados, fuentes } = await con(falla);
    assert.deepEqual([documentos_bajados, fuentes.diputados.faltan], [0, []], falla);
  }
  paginas.reformada = true;
  // In both cases a document does arrive, but it is not the reformed law. Leaving the index
  // untouched is what lets the last run of this test fetch the reform as one pending document.
  for (const [falla, razon] of [
    ['atrasada', /su reforma del \d+ de \w+ de \d+ todavía no está en su documento/],
    ['otra', /en su lugar llegó otro documento/],
  ] as const) {
    const { avisos, faltan, novedades } = (await con(falla)).fuentes.diputados;
    assert.deepEqual(faltan, ['Ley del Impuesto sobre la Renta'], falla);
    // An empty list passes too; what this rules out is a novelty announced as a change.
    assert.ok(novedades.every((una: { inicial: boolean }) => una.inicial));
    assert.match(avisos[0], razon);
    assert.deepEqual(indice(), antes, falla);
  }
  const bien = await con('bien');
  assert.deepEqual([bien.documentos_bajados, bien.fuentes.diputados.faltan], [1, []]);
});

test('un reloj que estuvo adelantado, una fecha imposible o un disco lleno no la detienen', async () => {
  const { base, leer, paginas, revisar } = await biblioteca();
  const { tipo_de_cambio: bueno } = await revisar();
  const poner = (archivo: string, cambiar: (dicho: Record<string, object>) => object) =>
    writeFileSync(join(base, archivo), JSON.stringify(cambiar(JSON.parse(leer(archivo)))));
  // If this future date were believed, there would be no days left to read; the request under
  // dof/notas checks that reading goes on.
  poner('INDICE.json', dicho => ({ ...dicho, vistas: { dof: '2099-01-01' } }));
  // One date cannot exist and the other is still to come. Compared as text, both sort after real
  // 2026 dates, so either could pass for the latest rate. The reply must equal the one from before
  // they were added.
  poner('tipo_de_cambio.json', ({ dolar }) => ({
    dolar: { ...dolar, '2026-99-99': '1.0000', '2099-01-01': '1.0000' },
  }));
  paginas.pedidas.length = 0;
  assert.deepEqual((await revisar()).tipo_de_cambio, bueno);
  assert.ok(paginas.pedidas.some(una => una.startsWith('dof/notas/')));
  // Después de tres semanas de vacaciones se lee desde donde se quedó.
  const seFue = new Date(Date.now() - 21 * 86_400_000).toISOString().slice(0, 10);
  poner('INDICE.json', dicho => ({ ...dicho, vistas: { dof: seFue } }));
  await revisar();
  assert.ok(paginas.pedidas.includes(`dof/notas/${seFue.split('-').reverse().join('-')}`));

  // Donde iría la ley nueva no se puede escribir.
  paginas.reformada = true;
  rmSync(join(base, 'leyes/lisr'), { recursive: true });
  writeFileSync(join(base, 'leyes/lisr'), '');
  const dicho = await revisar();
  assert.match(dicho.sin_revisar, /no se pudieron guardar/);
  // When saving fails the reply carries only the reason, so whoever reads it cannot count on
  // fuentes being there.
  assert.equal(dicho.fuentes, undefined);
});

test('mientras se audita el año pasado también se baja su miscelánea, y no se cuenta como nueva', () => {
  // Each case gets its own numbered folder and a fake site that serves only the years in hay. A
  // year not served raises the "no longer there" error, or, with "vacía", answers a page without a
  // link. The PDF checks are replaced because the fake bytes are no real PDF. A route with neither
  // 2026 nor 2027 in it would end in StopIteration, so a case for another year needs that year
  // added to the tuple.
  const guion = `
import json, sys
from datetime import date
from email.message import Message
from pathlib import Path
from fuentes.leyes import rmf
from fuentes.leyes.biblioteca import Biblioteca
from fuentes.leyes.sitios import YA_NO_ESTA, NoLlego
rmf.exigir = rmf.es_pdf = lambda *_: True
class Sitios:
    def __init__(self, hay):
        self.hay = hay
    def pedir(self, sitio, ruta):
        ano = next(uno for uno in ("2026", "2027") if uno in ruta)
        if ano not in self.hay:
            if "vacía" in self.hay:
                return b"<h1>En preparaci&oacute;n</h1>", Message()
            raise NoLlego(YA_NO_ESTA)
        pagina = f'<a href="documentos{ano}/rmf/rmf/RMF.pdf">RMF</a>'
        return (f"%PDF {ano}" if ruta.endswith(".pdf") else pagina).encode(), Message()
dichos = []
for n, (hoy, hay, tiene) in enumerate(json.loads(sys.argv[2])):
    suya = Biblioteca(Path(sys.argv[1], str(n)))
    suya.normas.update({f"rmf/{ano}/anexo": {} for ano in tiene})
    dicho = rmf.revisar(Sitios(hay), suya, date.fromisoformat(hoy))
    dichos.append([[f"{una['titulo'][4:8]}{'' if una['inicial'] else ' nueva'}" for una in suya.novedades.todas], dicho["avisos"]])
print(json.dumps(dichos))`;
  // Each row gives today's date, the years the site serves, the years already held, what should be
  // downloaded and, if one is due, the warning. In the second row 2027 is held, so its document
  // counts as new, while 2026 arrives only for the audit and is not marked. By September the past
  // year is no longer fetched.
  const casos = [
    ['2027-02-10', ['2026', '2027'], [], ['2027', '2026']],
    ['2027-02-10', ['2026', '2027'], ['2027'], ['2027 nueva', '2026']],
    ['2027-01-04', ['2026'], ['2026'], ['2026 nueva']],
    ['2027-01-04', ['2026', 'vacía'], ['2026'], ['2026 nueva']],
    ['2027-03-04', ['2027'], ['2026'], ['2027 nueva']],
    ['2027-09-01', ['2026', '2027'], [], ['2027']],
    // Ninguna contesta: la que hace falta es la de este año.
    ['2027-09-01', [], [], [], /^Resolución Miscelánea Fiscal de 2027: /],
  ] as const;
  const { salida } = python([
    '-c',
    guion,
    carpetaPasajera(),
    JSON.stringify(casos.map(uno => uno.slice(0, 3))),
  ]);
  const dichos = ultimoJson(salida) as [string[], string[]][];
  // The three empty slots skip the inputs of the row. Rows without a fifth element leave aviso
  // undefined, and for them there must be no warnings.
  for (const [n, [, , , baja, aviso]] of casos.entries()) {
    const [bajo, avisos] = dichos[n]!;
    assert.deepEqual([bajo, avisos.length], [baja, aviso ? 1 : 0], salida);
    if (aviso) assert.match(avisos[0]!, aviso);
  }
});

test('la jurisprudencia que ya no se quiere deja de ocupar el disco, y después se baja completa', async () => {
  const { base, revisar } = await biblioteca();
  const hay = () => existsSync(join(base, 'jurisprudencia'));
  await revisar('--perfil', 'completo');
  assert.ok(hay());
  await revisar();
  assert.ok(!hay());
  // The removal must not leave the files noted as already held, or this run would skip them and
  // the folder would not come back.
  await revisar('--perfil', 'completo');
  assert.ok(hay());
});

test('de una página con otro certificado no se toma nada', async () => {
  const { base, revisar } = await biblioteca({ sinRespaldo: true });
  const dicho = await revisar('--inicial');
  assert.match(dicho.sin_revisar, /certificado/);
  // No page counts as answered, and the folder of laws must not even be created. The program still
  // ends with code 0, because revisar demands it.
  assert.equal(dicho.contestadas, 0);
  assert.ok(!existsSync(join(base, 'leyes')));
});

test('el estado de una empresa sale del final de su domicilio', () => {
  // Sonora is a state, but here it names a street, so the end of the address decides. A final
  // México is passed over as the country, and Baja California Sur must not be cut short to Baja
  // California. With no state at the end the answer is null.
  const casos = {
    'Av. Hidalgo 100, León, Guanajuato': 'guanajuato',
    'Calle Sonora 3, Cuauhtémoc, CDMX': 'ciudad-de-mexico',
    'La Paz, Baja California Sur, México': 'baja-california-sur',
    'Calle 5, Colonia Centro': null,
  };
  const programa =
    'import json, sys; from expediente.entidad import entidad_de; print(json.dumps([*map(entidad_de, sys.argv[1:])]))';
  const { salida } = python(['-c', programa, ...Object.keys(casos)]);
  // Keys and values come out of the object in the same order, and map keeps it, so each address is
  // compared with its own state. Python's None arrives as null.
  assert.deepEqual(JSON.parse(salida), Object.values(casos));
});
