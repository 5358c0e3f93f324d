import assert from 'node:assert/strict';
import { test } from 'node:test';
import { avisoCorto, type ComoSeInstala, paraVer } from './aviso.ts';
import { ejemplo } from './ejemplo.ts';
import type { VersionAnswer } from './registros.ts';
import { estadoDe, laMasNueva } from './revisada.ts';

test('la versión que corre se compara con la que le toca a este despacho', () => {
  const ensayo = { canal: 'pruebas', pruebas: { ultima: '0.6.0' } };
  const casos: [actual: string, dicho: VersionAnswer | null, queda: string][] = [
    // Se comparan como números.
    ['0.0.14', { minima: '0.0.9', ultima: '0.0.14' }, 'al_dia 0.0.14 estable'],
    ['0.0.14', { minima: '0.0.15', ultima: '0.0.16' }, 'obligatoria 0.0.16 estable'],
    ['0.0.17', { ultima: ' 0.0.16 ' }, 'al_dia 0.0.16 estable'],
    ['0.5.0', { ultima: '0.5.0', ...ensayo }, 'nueva 0.6.0 pruebas'],
    ['0.5.0', { ultima: '0.5.0', ...ensayo, retiradas: ['0.6.0', 'x'] }, 'al_dia 0.5.0 estable'],
    ['0.5.0', { ultima: '0.6.0', ...ensayo }, 'nueva 0.6.0 estable'],
    // Una retirada nunca llega.
    ['0.5.0', { minima: '0.1.0', ultima: '0.6.0', retiradas: ['0.6.0'] }, 'al_dia 0.6.0 estable'],
    ['0.5.0', { ultima: '0.5.0', pruebas: { ultima: '0.6.0' } }, 'al_dia 0.5.0 estable'],
    // Lo mal hecho es como si no estuviera.
    ['0.5.0', { minima: '0.5', ultima: 'v0.6.0' }, 'sin_dato null estable'],
    ['desarrollo', { ultima: '0.6.0' }, 'sin_dato 0.6.0 estable'],
    ['0.5.0', null, 'sin_dato null estable'],
  ];
  for (const [actual, dicho, queda] of casos) {
    const { estado, ultima, canal } = estadoDe(actual, dicho);
    assert.equal(`${estado} ${ultima} ${canal}`, queda, JSON.stringify(dicho));
  }
  const nueva = { ultima: '0.6.0' };
  assert.equal(laMasNueva(estadoDe('0.5.0', nueva)), '0.6.0');
  assert.equal(laMasNueva(estadoDe('0.5.0', { ...nueva, retiradas: ['0.6.0'] })), '0.5.0');
  for (const descarga of ['http://x.mx/a', 'https://x.mx/a b', 'javascript:alert(1)'])
    assert.equal(estadoDe('0.1.0', { descarga }).descarga, null);
});

test('el aviso dice sólo lo que se puede hacer, y su pastilla lo mismo en corto', () => {
  const casos: [
    string,
    ComoSeInstala & { esperando?: boolean },
    RegExp | null,
    string | null,
    string,
  ][] = [
    ['pruebas_al_dia', {}, null, null, ''],
    [
      'nueva',
      { automatica: true, bajada: true },
      /^Hay una .*se instala al reabrir\.$/,
      'lo_nuevo',
      'Versión nueva · se instala al reabrir',
    ],
    [
      'nueva',
      { automatica: true },
      /^Bajando la versión nueva de Varemo \(0\.6\.0\)/,
      'lo_nuevo',
      'Versión nueva · se instala al reabrir',
    ],
    ['nueva', {}, /cuando quieras/, 'descargar', 'Hay una versión nueva'],
    ['nueva', { atorada: 'se intenta' }, /cada hora/, 'descargar', 'Hay una versión nueva'],
    ['nueva', { atorada: 'no abre' }, /sigues con la 0\.5\.0/, 'lo_nuevo', 'Hay una versión nueva'],
    [
      'nueva',
      { automatica: true, bajada: true, ocupado: true, esperando: true },
      /reabrir/,
      'lo_nuevo',
      'Se actualiza al terminar',
    ],
    [
      'obligatoria',
      { automatica: true, bajada: true },
      /\(0\.4\.0\) ya no sirve/,
      'reabrir',
      'Actualiza Varemo',
    ],
    ['obligatoria', { automatica: true }, /ya no sirve/, null, 'Actualiza Varemo'],
    ['obligatoria', { ocupado: true }, /Deja que termine/, null, 'Actualiza Varemo al terminar'],
  ];
  for (const [caso, como, dice, accion, corto] of casos) {
    const r = ejemplo(caso);
    const aviso = paraVer(r, como);
    if (dice) assert.match(aviso.aviso ?? '', dice);
    else assert.equal(aviso.aviso, null);
    assert.equal(aviso.accion, accion, corto);
    assert.equal(avisoCorto({ ...r, ...aviso }, como), corto);
  }
});
