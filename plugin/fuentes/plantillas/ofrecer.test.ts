/*
 * Checks, against a substitute cloud started by the test, that an approved workpaper goes out as a
 * bare form without the company's data. One Python script builds two workbooks, JSON files under
 * _control describe the papers, runs and grades around them, and compartir.py sends what
 * qualifies; a second script reads back what the cloud received. The steps share one work folder
 * and one cloud, so their order matters: what a call sends depends on the grades and sent records
 * left before it.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube } from '../../../suplentes/nube/servidor.ts';
import { programaAparte, python } from '../../de-prueba.ts';

const casa = carpetaPasajera();

// Un papel que trae de todo lo que no debe salir de la compu.
const PAPEL = `
from pathlib import Path
from openpyxl import load_workbook
from cimientos.formato.libro import Encabezado, escribir
titulos = ["Cuenta", "Saldo\\u200b\\u200c", "Diferencia", "Saldo de La Fuente"]
celdas = ["Banco Azul 4521", 184250.75, {"formula": "=B{fila}-98765"}, {"formula": "=B{fila}*2"}]
for n in (2, 4):
    escribir(Path(f"entregas/{n} (AGENTE).xlsx"), Encabezado("La Fuente, S.A.", "Saldos de bancos", "500 Efectivo", "2026", "Ana", "hoy"), {
        "objetivo": "Ver lo de Juan Pérez", "procedimiento": ["Se llamó a Banco Azul"], "conclusion": "Debe dinero",
        "hojas": [{"nombre": "Juan Pérez", "columnas": titulos[:n], "total": True, "renglones": [
            {"celdas": celdas[:n], "fuente": "Juan.pdf"}]}]})
    # Uno hecho con un comando puede nombrar una celda que no existe.
    libro = load_workbook(f"entregas/{n} (AGENTE).xlsx")
    libro["Juan Pérez"].append(["=B1-AB8765"])
    libro.save(f"entregas/{n} (AGENTE).xlsx")
`;
/**
 * The sample comes in as base64, and any surrounding quotes are stripped first. Values are printed
 * through Python's list repr, which shows a zero-width space as a visible escape; that is why the
 * test can search for the letters u200b. The last line reduces style to three booleans.
 */
const LEER = `
import base64, sys
from io import BytesIO
from openpyxl import load_workbook
libro = load_workbook(BytesIO(base64.b64decode(sys.stdin.read().strip('"'))))
print([h.title for h in libro], [c.value for h in libro for f in h.iter_rows() for c in f if c.value is not None])
celdas = [c for h in libro for f in h.iter_rows() for c in f if c.value is not None]
anchos = {d.width for h in libro for d in h.column_dimensions.values()}
print("forma", {c.font.sz for c in celdas} == {11}, {c.fill.fgColor.rgb for c in celdas} <= {"00000000", "00E5ECF4"}, anchos <= {8, 12, 18, 30, 50})`;

test('de un papel aprobado sale su forma y nada de la empresa; lo que no salió se manda después', async () => {
  const nube = await abrirNube(join(casa, 'nube'));
  after(() => nube.cerrar());
  const trabajo = join(casa, '-trabajo');
  const escribir = (que: string, dice: object) => {
    mkdirSync(join(trabajo, '_control', que, '..'), { recursive: true });
    writeFileSync(join(trabajo, '_control', que), JSON.stringify(dice));
  };
  mkdirSync(join(trabajo, 'entregas'), { recursive: true });
  assert.equal(python(['-c', PAPEL], { cwd: trabajo }).salida, '');
  // Después de hacerlos le cambiaron el nombre.
  const nombres = { empresa: 'Aguas del Norte, S.A.', identidad: 'La Fuente, S.A.' };
  escribir('alta.json', { ...nombres, ejercicios: { 2025: {}, 2026: {} } });
  const suyo = { rubro: '500', nombre: 'Conciliaciones bancarias', estado: 'listo', corrida: 'c1' };
  // El mismo papel, con otra forma el año pasado.
  // En letras que nadie ve cabe una cifra, o una orden para los asistentes de los demás despachos.
  const conRecado = { ...suyo, nombre: `${suyo.nombre}\u{e0034}\u{e0032}` };
  const [papeles, delAnterior] = [[conRecado], [{ ...suyo, corrida: 'c0' }]];
  // These decoys share run c1 with the good paper but put a company's or a person's name in the
  // paper or the rubro. The later check on both labels expects none of them among what was sent.
  papeles.unshift({ ...suyo, nombre: 'Saldos de La Fuente' }, { ...suyo, rubro: 'Juan Pérez' });
  papeles.unshift({ ...suyo, nombre: 'Sueldos de Ana' });
  const ejercicios = { 2025: { rubros: [], papeles: delAnterior }, 2026: { rubros: [], papeles } };
  escribir('avance.json', { version: 1, ejercicios });
  escribir('corridas/c0/estado.json', { id: 'c0', entrega: ['entregas/2 (AGENTE).xlsx'] });
  escribir('corridas/c1/estado.json', { id: 'c1', entrega: ['entregas/4 (AGENTE).xlsx'] });
  // The first --trabajo does not exist, and the run must still reach the second. Null means the
  // answer had no salieron, which here covers both a failing cloud and nothing left to send.
  const compartir = async () => {
    const { dicho } = await programaAparte(
      'compartir.py',
      ['aprobadas', `--trabajo=${join(casa, 'no está')}`, `--trabajo=${trabajo}`, '--json'],
      { entorno: { VAREMO_NUBE: nube.config } },
    );
    return dicho?.salieron ?? null;
  };

  // A clean result given by programa is not enough: nothing reaches the cloud until the grade
  // comes from juez.
  escribir('corridas/c1/calificacion.json', { por: 'programa', resultado: 'limpio' });
  await compartir();
  assert.equal(nube.datos.despacho.ofrecidas, undefined);
  for (const id of ['c0', 'c1'])
    escribir(`corridas/${id}/calificacion.json`, { por: 'juez', resultado: 'limpio' });
  nube.falla = 'problema';
  assert.equal(await compartir(), null);
  nube.falla = 'bien';
  assert.equal(await compartir(), 2);
  assert.equal(await compartir(), null, 'lo que ya salió no se vuelve a mandar');
  const ofrecidas = nube.datos.despacho.ofrecidas!;
  assert.deepEqual(
    ofrecidas.map(({ papel, rubro }) => [papel, rubro]),
    Array(2).fill([suyo.nombre, suyo.rubro]),
  );

  // The second one sent must be the four-column form, as only that has Diferencia and the *2
  // formula. The constant in =B{fila}-98765 must go while *2 stays; searching for 8765 also
  // catches the AB8765 reference.
  const { salida } = python(['-c', LEER], { entrada: ofrecidas[1]!.ejemplo });
  // En un color, un tamaño de letra o un ancho cabe una cifra escrita.
  assert.match(salida, /forma True True True/);
  for (const queda of ['Cuenta', 'Saldo', 'Diferencia', '*2', 'Hoja 1'])
    assert.ok(salida.includes(queda), `falta ${queda}: ${salida}`);
  for (const ajeno of [
    'Juan',
    'Azul',
    'Fuente, S',
    'La Fuente',
    '184250',
    '8765',
    '4521',
    'Debe',
    'u200b',
  ])
    assert.ok(!salida.includes(ajeno), `salió ${ajeno}: ${salida}`);

  // En la lista se le dice de otro modo, y cómo se llama sólo está en su ficha.
  escribir('alta.json', { empresa: 'Aguas', ejercicios: { 2026: {} } });
  writeFileSync(join(trabajo, 'EMPRESA_Aguas.md'), '| Razón social | La Fuente, S.A. |\n');
  escribir('plantillas_ofrecidas.json', { formas: {} });
  // With only 2026 in alta.json and the sent record emptied, one form goes out. It is read through
  // the array captured earlier, so the substitute cloud has to append to that same array.
  assert.equal(await compartir(), 1);
  const otraVez = python(['-c', LEER], { entrada: ofrecidas.at(-1)!.ejemplo }).salida;
  assert.doesNotMatch(otraVez, /La Fuente/);
  escribir('alta.json', { ...nombres, ejercicios: { 2025: {}, 2026: {} } });

  // La que la nube rechaza por lo que trae no detiene a las demás, ni se le manda cada vez; sin acceso, todas esperan.
  const RECHAZA = `
import sys
from pathlib import Path
from cimientos.nube.pedir import Negado
from fuentes.plantillas import ofrecer
mandadas = []
def pedir(_acceso, _ruta, cuerpo):
    mandadas.append(cuerpo["forma"])
    if len(mandadas) == 1:
        raise Negado(int(sys.argv[1]), "No.")
ofrecer.pedir = pedir
try:
    print(ofrecer.ofrecer(None, Path.cwd()), len(mandadas))
except Negado:
    print("espera")`;
  const rechaza = (codigo: number) =>
    python(['-c', RECHAZA, String(codigo)], { cwd: trabajo }).salida.trim();
  // También su copia de antes: vaciado sólo él, contaría como dañado.
  for (const en of ['', 'anteriores/']) escribir(`${en}plantillas_ofrecidas.json`, { formas: {} });
  // The three runs share what is on disk, so their order counts. With 401 the exception leaves
  // ofrecer and both forms stay unsent; with 400 the first is refused and the second goes out, 1
  // sent of 2 tried; the last run tries none, because the refusal is remembered too.
  assert.deepEqual([401, 400, 400].map(rechaza), ['espera', '1 2', '0 0']);
});
