import assert from 'node:assert/strict';
import test from 'node:test';
import { empiezaLaParte, parteQueSeBusca, rotuloDeNota, textoDeLiga } from './citas.ts';

test('una liga no nombra una dirección para abrir otra', () => {
  const real = 'https://www.sat.gob.mx/consultas/69b?a=1';
  const casos: [texto: string, seLee: string][] = [
    ['la lista del SAT', 'la lista del SAT'],
    ['sat.gob.mx', 'sat.gob.mx'],
    ['Ve a https://sat.gob.mx/consultas/69b?a=1', 'Ve a https://sat.gob.mx/consultas/69b?a=1'],
    ['https://www.sat.gob.mx/otra', real],
    ['www.banco.com', real],
    ['sat.gob.mx.premios.com', real],
    ['saldos.xlsx', 'saldos.xlsx'],
  ];
  for (const [texto, seLee] of casos) assert.equal(textoDeLiga(texto, real), seLee);
});

test('una nota se nombra por lo que es, y se llega a la parte de la que se habla', () => {
  const nombres = {
    'entregas/500/REVISION_Revisión de bancos.md (§2)': 'Revisión de bancos, apartado 2',
    'ESTADO_ACTUAL.md (§3)': 'El estado de la auditoría, apartado 3',
    'MAPA_BANCOS_2026_Bancos.md': 'El mapa del rubro Bancos (2026)',
    'a\\REGISTRO.md': 'El registro de la corrida',
    '.md': 'La nota',
  };
  for (const [origen, nombre] of Object.entries(nombres))
    assert.equal(rotuloDeNota(origen), nombre);
  assert.deepEqual(['§ 2', 'P1 y P2', 'P3, P4', ' § '].map(parteQueSeBusca), ['2', 'P1', 'P3', '']);
  const textos = ['2. Lo que falta', '20. Otra', '§2: así', '2', 'El 2'];
  assert.deepEqual(
    textos.map(texto => empiezaLaParte(texto, '2')),
    [true, false, true, true, false],
  );
});
