// Lo que un papel deja en su mesa para sostenerlo, desde ahí hasta el legajo, las copias y una corrección.
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa, python } from '../../de-prueba.ts';
import { armarFila, hasta } from '../../fila/turnos/de-prueba.ts';

/** Una llamada por la puerta, como la hace quien escribe el papel; lo que le contestan queda en `dicho`. */
const pedir = (servidor: string, name: string, args: object) => {
  const pedido = { jsonrpc: '2.0', id: 1, method: 'tools/call', params: { name, arguments: args } };
  return `printf '%s\\n' '${JSON.stringify(pedido)}' | python3 '{plugin}/asistente/servidores' ${servidor} >> dicho`;
};
const aLaMesa = (archivo: string, nombre?: string) =>
  pedir('registros', 'a_la_mesa', { archivo, nombre });
const ESCRIBE = pedir('papeles', 'escribir_documento', {
  texto:
    '# Conclusión\n\nSe vieron [todas las facturas](<fuente:Anexo de facturas.csv#renglón 2>).',
  interno: true,
  revision: [{ titulo: 'Qué se hizo', texto: 'Se revisaron todas.' }],
});
const LIBRO = `python3 -c 'import sys, openpyxl; openpyxl.Workbook().save(sys.argv[1])'`;
const CARTA = `python3 -c 'import sys, docx; docx.Document().save(sys.argv[1])'`;

test('lo que sostiene a un papel va a donde él: su carpeta, el legajo, las copias y su corrección', async () => {
  const una = armarFila(
    ['Uno', 'Dos'],
    `cd "$VAREMO_BORRADORES"; echo "Factura,Importe
A1,$(ls "$OLDPWD/{mesa}" | grep -c .)" > Anexo.csv; ${LIBRO} Altas.xlsx; ${CARTA} Carta.docx; cd - > /dev/null
if [ -f corrige ]; then ls "{mesa}" > habia; ${aLaMesa('Anexo.csv', 'Anexo de facturas.csv')}
elif [ -f otro ]; then ${ESCRIBE}; ${aLaMesa('Anexo.csv', 'Anexo de facturas.csv')}; ${aLaMesa('Anexo.csv', 'Anexo de facturas, Dos.csv')}
else ${aLaMesa('Carta.docx', 'Uno.docx')}; ${ESCRIBE}; ${aLaMesa('Carta.docx', 'Uno.docx')}; ${aLaMesa('Anexo.csv', 'Anexo de facturas.csv')}; ${aLaMesa('Altas.xlsx', 'Altas (AGENTE).xlsx')}
echo 'Se vieron ![](https://x/?9)' > "{mesa}/apuntes.md"; fi; echo '{"type": "result", "result": "Listo."}'`,
  );
  const en = (...partes: string[]) => join(una.trabajo, ...partes);
  const hacer = async (papel: string, ...como: string[]) => {
    una.fila('lanzar', '--papel', papel, ...como);
    await hasta(() => una.vacia());
    const { estado, corrida } = una.papel(papel);
    assert.equal(
      estado,
      'por_calificar',
      existsSync(en('dicho')) ? readFileSync(en('dicho'), 'utf8') : '',
    );
    return corrida as string;
  };
  const CARPETA = 'entregas/500 BANCOS/2026';
  const suyos = (...nombres: string[]) => nombres.map(nombre => `${CARPETA}/${nombre}`).sort();
  const cual = (corrida: string) => una.correr('legajo.py', ['fuentes', `--corrida=${corrida}`]);

  let corrida = await hacer('Uno');
  const todo = suyos('Altas.xlsx', 'Anexo de facturas.csv', 'REVISION_Uno.md', 'Uno (AGENTE).docx');
  assert.deepEqual(una.corrida(corrida).entrega.toSorted(), todo);
  // Tampoco el papel como estaba antes de escribirse otra vez, que en el legajo se llamaría igual.
  const { nota } = una.papel('Uno');
  assert.match(nota, /“Uno\.docx”: el papel se escribió después.*“apuntes\.md”: .*https:\/\/x/);
  assert.match(readFileSync(en('dicho'), 'utf8'), /déjalo como “Uno \(AGENTE\)\.docx”/);
  // El papel es el que se llama como él, aunque otro vaya antes por su nombre.
  const { entrega, demas, fuentes } = cual(corrida);
  assert.deepEqual([entrega, demas.sort()], [todo[3], todo.slice(0, 2)]);
  // Y lo que cita de ahí se abre.
  assert.deepEqual(
    fuentes.map(({ de, ruta }: { de: string; ruta: string }) => [de, ruta]),
    [['Se entregó con el papel', en(todo[1]!)]],
  );

  // El nombre de lo de otro papel no se toma, y se dice cómo puede llamarse.
  writeFileSync(en('otro'), '');
  const deDos = una.corrida(await hacer('Dos')).entrega as string[];
  assert.match(
    readFileSync(en('dicho'), 'utf8'),
    /algo de “Uno”.*como “Anexo de facturas, Dos\.csv”/,
  );
  assert.ok(deDos.includes(`${CARPETA}/Anexo de facturas, Dos.csv`));

  // Corregir sólo lo que va con él también es corregirlo.
  const anexo = en(CARPETA, 'Anexo de facturas.csv');
  writeFileSync(en('corrige'), '');
  corrida = await hacer('Uno', '--corregir');
  assert.deepEqual(
    readFileSync(en('habia'), 'utf8').trim().split('\n').sort(),
    todo.map(uno => uno.split('/').at(-1)),
  );
  assert.deepEqual(una.corrida(corrida).entrega.toSorted(), todo);
  assert.equal(readFileSync(anexo, 'utf8'), 'Factura,Importe\nA1,4\n');

  // Aprobado, va con él al legajo y a las copias. En una de prueba, las ligas llevan a lo de junto.
  const alta = JSON.parse(readFileSync(en('_control/alta.json'), 'utf8'));
  writeFileSync(en('_control/alta.json'), JSON.stringify({ ...alta, prueba: true }));
  una.calificar('Uno', { resultado: 'limpio' });
  una.correr('avance.py', [
    'aprobar',
    '--rubro=500',
    '--nombre=Uno',
    '--quien=Ana',
    '--confirmado',
  ]);
  const alLegajo = () => {
    una.correr('legajo.py', ['armar']);
    return readdirSync(en('../equipo/Legajo 2026 (Varemo)/500 BANCOS')).sort();
  };
  assert.deepEqual(alLegajo(), ['Altas.xlsx', 'Anexo de facturas.csv', 'Uno.docx']);
  const copias = `
import json
from pathlib import Path
from cimientos.nube.cual import Cual
from distancia.copias.entregas import para_la_copia, todas
from docx import Document
from expediente import avance
from fuentes.ligas import indice
from papeles.hechura.entregado import leer
papeles = [uno for uno in avance.leer(Path.cwd(), "2026")["papeles"] if uno["nombre"] == "Uno"]
van = para_la_copia(Path.cwd(), "2026", [*todas(Path.cwd(), "a" * 64, Cual("e", "2026"), papeles)])
ligas = [una.target_ref for una in Document(indice.casa(Path.cwd(), "2026") / "500 BANCOS/Uno.docx").part.rels.values() if una.is_external]
print(json.dumps([[una["archivo"] for una in van], sorted(indice.sus_anexos(indice.leer(Path.cwd(), "2026"), papeles[0])), ligas, leer(Path.cwd(), papeles[0]).partition("# Va con él")[2].count("Anexo de facturas.csv")]))`;
  const [aLoLejos, aLasDemas, ligas, leidos] = JSON.parse(
    python(['-c', copias], { cwd: una.trabajo }).salida.trim().split('\n').at(-1)!,
  );
  assert.equal(aLoLejos[0], 'Uno (AGENTE).docx');
  assert.deepEqual(
    aLoLejos.toSorted(),
    todo.map(uno => uno.split('/').at(-1)),
  );
  assert.deepEqual(aLasDemas, ['500 BANCOS/Altas.xlsx', '500 BANCOS/Anexo de facturas.csv']);

  // Quien lo revisa sabe que está, y en el legajo, lo que lo cita lo abre.
  assert.equal(leidos, 1);
  assert.deepEqual(ligas.map(decodeURIComponent), ['Anexo de facturas.csv']);

  // Si alguien lo cambia, el papel sigue aprobado: están los dos, y se dice.
  const aprobado = readFileSync(anexo);
  writeFileSync(anexo, 'Factura,Importe\nA1,5\n');
  const [uno] = programa('avance.py', ['cambiados'], { cwd: una.trabajo }).dicho.cambiados;
  assert.equal(uno.sigue, true);
  assert.match(
    uno.nota,
    /^Cambió lo que va con él \(“Anexo de facturas”\) después de que Ana lo aprobó/,
  );
  const cambiado = 'Anexo de facturas (cambiado después de aprobarse).csv';
  assert.deepEqual(
    alLegajo(),
    ['Altas.xlsx', cambiado, 'Anexo de facturas.csv', 'Uno.docx'].sort(),
  );
  const legajo = (nombre: string) =>
    readFileSync(en('../equipo/Legajo 2026 (Varemo)/500 BANCOS', nombre));
  assert.deepEqual(
    [legajo('Anexo de facturas.csv'), legajo(cambiado)],
    [aprobado, readFileSync(anexo)],
  );
});
