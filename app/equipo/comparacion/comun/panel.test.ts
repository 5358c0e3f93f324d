import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paraHoja } from './hoja.ts';
import { juntoParaElVisor } from './panel.ts';
import type { ComparisonEntry } from './registros.ts';

const papel = (nombre: string, hecha: string, estado = 'igual'): ComparisonEntry => ({
  id: nombre,
  rubro: 500,
  papel: nombre,
  equipo: { archivo: `${nombre}.xlsx` },
  pareja: { estado: 'emparejado', por: ['nombre'], forma: 'cambio' },
  terminado: { estado: 'terminado' },
  comparacion: { estado, hecha },
});
const de = (compu: string) => ({ compu, quien: compu, compuDe: `la compu de ${compu}` });
const junto = (aqui: ComparisonEntry[], ...otras: [string, ComparisonEntry[]][]) =>
  juntoParaElVisor(
    { ejercicios: { 2026: { papeles: aqui } } },
    '2026',
    otras.map(([quien, papeles]) => ({ de: de(quien), datos: { papeles } })),
  );

test('de cada papel se ve lo último que comparó cualquier compu; en empate, lo de ésta', () => {
  const dicho = junto(
    [papel('Revisión de bancos', '2026-10-02'), papel('Caja', '2026-10-02')],
    ['Ana', [papel('revision de BANCOS', '2026-10-02', 'no_se_pudo'), papel('Caja', '2026-10-03')]],
  )!;
  assert.deepEqual(
    dicho.papeles.map(({ id, cual, donde }) => [id, cual, donde]),
    [
      ['Revisión de bancos', 'igual', 'esta compu'],
      ['Ana:Caja', 'igual', 'la compu de Ana'],
    ],
  );
  assert.match(dicho.papeles[0]!.detalle, /^Se emparejó con éste del equipo por el mismo nombre o/);

  const deUna = junto([], ['Ana', [papel('Caja', '')]])!;
  assert.deepEqual([deUna.deOtra?.compu, deUna.papeles[0]!.donde], ['Ana', undefined]);
  const enCurso = { ...papel('Caja', ''), terminado: { estado: 'en_curso', sugerir: true } };
  assert.match(junto([], ['Ana', [enCurso]])!.papeles[0]!.ahi!, /se marca en la compu de Ana/);
  // Un registro a medias no tumba el panel.
  for (const roto of [null, [], { ejercicios: { 2026: { papeles: [null, 3] } } }])
    assert.equal(juntoParaElVisor(roto, '2026', []), null);
});

test('los que sí se comparan van antes que los que no tienen el del equipo', () => {
  const sin = (nombre: string) => ({ ...papel(nombre, ''), pareja: { estado: 'sin_pareja' } });
  const dicho = junto([sin('Planeación'), papel('Caja', ''), sin('Nómina'), papel('IVA', '')])!;
  assert.deepEqual(
    dicho.papeles.map(({ id }) => id),
    ['Caja', 'IVA', 'Planeación', 'Nómina'],
  );
});

test('si ninguno se comparó, sólo se espera al equipo cuando de verdad le falta algo', () => {
  const con = (nombre: string, mas: Partial<ComparisonEntry>) => ({ ...papel(nombre, ''), ...mas });
  const espera = con('Caja', { terminado: { estado: 'en_curso' } });
  const enDuda = con('Nómina', { pareja: { estado: 'en_duda' } });
  const sin = con('IVA', { pareja: { estado: 'sin_pareja' } });
  const casos: [ComparisonEntry[], RegExp][] = [
    [[espera, enDuda, sin], /falta que el equipo termine los suyos\.$/],
    [[enDuda, sin], /abajo dice por qué\.$/],
    [[papel('Caja', '', 'no_se_pudo')], /abajo dice por qué\.$/],
    [[sin], /el del equipo todavía no está en su carpeta\.$/],
  ];
  for (const [papeles, dice] of casos) assert.match(junto(papeles)!.sinComparar, dice);
});

test('de lo que no se pudo comparar no se dice cuánto es igual', () => {
  assert.deepEqual(paraHoja(papel('Caja', '', 'no_se_pudo'))!.cuentas, []);
});

test('las cifras que cambian sólo porque cambió otra no son más diferencias', () => {
  const entrada = papel('Depreciación', '', 'diferencias');
  const diferencias = [
    { n: 1, tipo: 'cifra' },
    { n: 2, tipo: 'cifra', deriva: true },
  ];
  const cuentas = { cifra: { distintas: 202 } };
  const deMas = { derivan_de_mas: 200, solos_de_mas: 20 };
  Object.assign(entrada.comparacion!, { diferencias, cuentas, ...deMas });
  const { estado, tituloDifs, titulosDe, derivadas, mas, masSolo } = paraHoja(entrada)!;
  assert.deepEqual(
    [estado.chip, tituloDifs, titulosDe.cifra, derivadas?.slice(0, 16), mas],
    ['1 diferencia', 'Las 202 diferencias', 'La cifra distinta', '201 cifras más c', null],
  );
  assert.match(estado.detalle, /Además, 20 cosas que sólo trae uno\.$/);
  assert.equal(masSolo, 'Y 20 cosas más.');
});

test('el papel de puras palabras se ve junto al del equipo mientras sus renglones no se muevan', () => {
  for (const en_su_lugar of [true, undefined]) {
    const entrada = { ...papel('Caja', '', 'diferencias'), varemo: { archivo: 'Caja.xlsx' } };
    const foto = { paginas: [{ pagina: 1, archivo: 'a.png' }] };
    Object.assign(entrada.comparacion!, { procedimientos: { en_su_lugar }, foto });
    const dicha = paraHoja(entrada)!;
    assert.deepEqual(
      [dicha.puedeFoto, dicha.foto !== null, !dicha.procedimientos!.nota.includes('no están')],
      Array(3).fill(en_su_lugar === true),
    );
  }
});

test('lo que se aprobó en la noche es de ese día, y de otro año lo dice', () => {
  process.env.TZ = 'America/Mexico_City';
  const entrada = {
    id: 'a',
    estado_varemo: 'revisado',
    varemo: { fecha: '2021-11-13T01:00:00.000Z' },
  };
  assert.match(JSON.stringify(paraHoja(entrada)), /por el equipo el 12 de noviembre de 2021"/);
});
