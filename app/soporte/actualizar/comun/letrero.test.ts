import assert from 'node:assert/strict';
import { test } from 'node:test';
import { novedadesDe, queCambio } from './cambios.ts';
import { ejemplo, ejemploTrabajo } from './ejemplo.ts';
import { letrero, mostrarLetrero, type OpcionesDelLetrero, recordarDespues } from './letrero.ts';

const YA_BAJO: OpcionesDelLetrero = {
  automatica: true,
  bajada: true,
  version: '0.6.0',
  plataforma: 'darwin',
  trabajo: ejemploTrabajo('nada'),
  novedades: [],
  esperando: false,
  cuenta: null,
};

test('el letrero dice qué pasa ahora y ofrece sólo lo que no corta a nadie', () => {
  const [papel, varios] = [ejemploTrabajo('papel'), ejemploTrabajo('varios')];
  const casos: [string, Partial<OpcionesDelLetrero>, string | null, RegExp?][] = [
    ['pruebas_al_dia', {}, null],
    ['nueva', {}, 'lista: luego, ahora*', /^Ya se bajó\. Al actualizar.*menos de un minuto/],
    ['nueva', { plataforma: 'win32' }, 'lista: luego, ahora*', /unos 30 segundos/],
    ['nueva', { bajada: false }, null],
    ['nueva', { automatica: false }, null],
    [
      'nueva',
      { trabajo: papel },
      'ocupada: luego, al_terminar*',
      /Ahora trabaja “Revisión de bancos”.*a que termine y/,
    ],
    [
      'nueva',
      { trabajo: varios },
      'ocupada: luego, al_terminar*',
      /trabajan el asistente y “Revisión de bancos”.*terminen/,
    ],
    ['nueva', { trabajo: papel, esperando: true }, 'esperando: no_esperar, cerrar*'],
    ['nueva', { esperando: true }, 'lista: luego, ahora*'],
    ['nueva', { cuenta: 12.4 }, 'cuenta: esperar, ahora*', /se instala la 0\.6\.0/],
    [
      'obligatoria',
      {},
      'lista: ahora*',
      /\(0\.4\.0\).*la mínima es la 0\.5\.0\. La nueva ya se bajó/,
    ],
    ['obligatoria', { noSePudo: true }, 'lista: luego, ahora*'],
    ['obligatoria', { trabajo: papel }, 'ocupada: al_terminar*'],
    ['obligatoria', { trabajo: papel, esperando: true }, 'esperando: cerrar*'],
    ['obligatoria', { automatica: false }, 'bajar: descargar*'],
    ['obligatoria', { automatica: false, trabajo: papel }, null],
  ];
  for (const [caso, que, queda, dice] of casos) {
    const suyo = letrero(ejemplo(caso), { ...YA_BAJO, ...que });
    const botones = suyo?.botones.map(b => `${b.accion}${b.principal ? '*' : ''}`).join(', ');
    assert.equal(suyo && `${suyo.estado}: ${botones}`, queda, `${caso} ${JSON.stringify(que)}`);
    if (dice) assert.match(suyo!.texto, dice);
  }
  assert.equal(letrero(ejemplo('nueva'), { ...YA_BAJO, trabajo: papel })!.faltan, 12);
  assert.equal(letrero(ejemplo('nueva'), { ...YA_BAJO, cuenta: 12.4 })!.segundos, 12);
});

test('se abre solo una vez por versión, y otra cuando toca su «Más tarde»', () => {
  const ahora = new Date(2026, 10, 9, 9);
  const [antes, despues] = [8, 10].map(hora => new Date(2026, 10, 9, hora).toISOString());
  const nueva = letrero(ejemplo('nueva'), YA_BAJO)!;
  const obligatoria = letrero(ejemplo('obligatoria'), YA_BAJO)!;
  const cuenta = { ...nueva, estado: 'cuenta' } as const;
  const version = '0.6.0';
  const casos: [typeof nueva, object | null, boolean][] = [
    [nueva, null, true],
    [nueva, { version: '0.5.9', luego: null }, true],
    [nueva, { version, luego: null }, false],
    [nueva, { version, luego: despues }, false],
    [nueva, { version, luego: antes }, true],
    // La compu tenía la fecha del año que entra.
    [nueva, { version, luego: new Date(2027, 11, 1).toISOString() }, true],
    [obligatoria, { version, luego: null }, true],
    [obligatoria, { version, luego: new Date(2026, 10, 9, 9, 20).toISOString() }, false],
    // Se dejó para mañana cuando todavía no hacía falta.
    [obligatoria, { version, luego: despues }, true],
    [cuenta, { version, luego: despues }, true],
    [{ ...nueva, estado: 'esperando' }, null, false],
  ];
  for (const [suyo, visto, abre] of casos)
    assert.equal(mostrarLetrero(suyo, visto, ahora), abre, JSON.stringify(visto));

  const manana = (dia: number, hora: number, minuto = 0) =>
    recordarDespues(new Date(2026, 10, dia, hora, minuto)).toString();
  const alas8 = (dia: number) => new Date(2026, 10, dia, 8).toString();
  // Quien se desveló no espera un día más.
  assert.deepEqual(
    [manana(9, 2, 30), manana(9, 7), manana(9, 23)],
    [alas8(9), alas8(10), alas8(10)],
  );
});

test('al abrir una versión nueva se dice lo que trae desde la que había', () => {
  const lista = [
    ...['0.6.1', '0.6.0', '0.6.0', '0.5.9', '0.5.8', '0.5.0'].map((version, i) => ({
      version,
      titulo: `Cosa ${i}`,
    })),
    { version: '0.6.0' },
    { titulo: 'Sin versión' },
    null,
  ];
  const casos: [antes: string | null, cuantas: number | null][] = [
    ['0.5.0', 4],
    ['0.5.9', 2],
    // Una versión que no lo recordaba: sólo lo de ésta.
    ['antes', 2],
    ['0.6.0', null],
    ['0.7.0', null],
    ['rota', null],
    [null, null],
  ];
  for (const [antes, cuantas] of casos) {
    const cambio = queCambio(antes, '0.6.0', lista);
    assert.equal(cambio && cambio.entradas.length + cambio.mas, cuantas, String(antes));
  }
  assert.equal(queCambio('0.5.0', '0.6.0', lista)!.entradas.length, 3);
  assert.match(queCambio('0.5.0', '0.6.0', null)!.texto, /Se instaló la versión más nueva/);
  assert.equal(novedadesDe(lista, '0.6.0').length, 2);
});
