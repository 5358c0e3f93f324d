import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { NoContesta, puerta, SinCarpeta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { anoPedido, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { ProgramResult } from '../../../cimientos/programas/principal/tipos.ts';
import { type CopiaSola, limitar, RUTINA, tocaCopia } from '../comun/solas.ts';
import { aplicacion, hasta, LISTA, type Programa } from './de-prueba.ts';

const avance = (n: number) => `avance: ${n} de 9 archivos, ${n} de 9 bytes`;
const OCUPADA = { codigo: 4, salida: '' };

test('una copia dice cómo acabó, y nunca se da por hecha una que no contestó', async () => {
  const casos: [Partial<ProgramResult>, object][] = [
    [LISTA, { ok: true }],
    [{ codigo: 0, salida: 'nada' }, { ok: false }],
    [{ codigo: 3 }, { sinPermiso: true, error: 'Tu Mac no deja que Varemo lea esta carpeta.' }],
    [
      { codigo: 1, salida: '{"sin_permiso": true}' },
      { ok: false, sinPermiso: true },
    ],
    [OCUPADA, { ok: false, ocupada: true }],
    [{ salida: `${avance(1)}\nSe llenó el disco.` }, { error: 'Se llenó el disco.' }],
    [
      { salida: '{"error": "Esa carpeta ya no está.", "por": "ya_no_esta"}' },
      { error: 'Esa carpeta ya no está.', yaNoEsta: true },
    ],
    [
      { salida: 'Traceback\nOSError: [Errno 5]' },
      { error: 'No se pudo copiar esta carpeta: intenta otra vez.' },
    ],
  ];
  for (const [contesta, esperado] of casos) {
    const { respuestas, altas } = aplicacion(async () => ({ codigo: 1, salida: '', ...contesta }), {
      mac: true,
    });
    altas['/una'] = {};
    const acabo = await respuestas.copiar('equipo', comoTrabajo('/una'));
    assert.deepEqual({ ...acabo, ...esperado }, acabo, JSON.stringify(contesta));
  }
  const pedido: string[] = [];
  const { respuestas, altas } = aplicacion(async ([, que]) => {
    pedido.push(que!);
    return { codigo: 1, salida: '' };
  });
  altas['/una'] = {};
  await respuestas.copiar('legajo', comoTrabajo('/una'));
  assert.deepEqual(pedido, ['--solo-listar']);
  assert.equal((await respuestas.copiar('equipo', comoTrabajo('/de otra compu'))).ok, false);
});

test('si la ventana se cierra y se vuelve a abrir, se espera a la copia que ya iba', async () => {
  let acabar = (_: ProgramResult) => {};
  let veces = 0;
  const una = aplicacion(() => {
    veces++;
    return new Promise(listo => (acabar = listo));
  });
  una.altas['/una'] = {};
  const pedir = () => una.respuestas.copiar('equipo', comoTrabajo('/una'));
  const dos = [pedir(), pedir()];
  acabar(LISTA);
  for (const { ok } of await Promise.all(dos)) assert.equal(ok, true);
  assert.equal(veces, 1);
  void pedir();
  assert.equal(veces, 2, 'la que ya acabó se puede pedir otra vez');
});

test('a la página le llega un avance a la vez, y siempre el último', async () => {
  const { respuestas, altas, avisos } = aplicacion(async (_, { alRenglon }) => {
    for (let n = 1; n <= 9; n++) alRenglon!(avance(n));
    return LISTA;
  });
  altas['/una'] = {};
  await respuestas.copiar('equipo', comoTrabajo('/una'));
  assert.deepEqual(
    avisos.map(({ dato }) => [dato.rol, dato.trabajo, dato.hechos]),
    [['equipo', '/una', 9]],
  );
});

test('las copias de fondo van de una en una, y las que corta un cierre siguen al volver a abrir', async () => {
  const acabar: ((como: ProgramResult) => void)[] = [];
  const copiadas: string[] = [];
  const programa: Programa = (_, { cwd }) => {
    copiadas.push(cwd!);
    return new Promise(listo => acabar.push(listo));
  };
  const una = aplicacion(programa);
  Object.assign(una.altas, { '/A': { empresa: 'A' }, '/B': { empresa: 'B' } });
  const { copiarDeFondo } = una.respuestas;
  await Promise.all(['/A', '/A', '/B'].map(cual => copiarDeFondo('cliente', comoTrabajo(cual))));
  await hasta(() => copiadas.length === 1);
  assert.equal((await una.copiaInicialDe('/B'))?.estado, 'en_fila');
  assert.equal(una.trabajo().copia, true);
  acabar[0]!(LISTA);
  await hasta(() => copiadas.length === 2);
  assert.deepEqual(copiadas, ['/A', '/B']);
  assert.equal(await una.copiaInicialDe('/A'), null);
  await hasta(() => una.notas.length === 1);

  una.estado.saliendo = true;
  acabar[1]!({ codigo: -1, salida: '' });
  const otra = aplicacion(async () => LISTA, { datos: una.datos });
  otra.altas['/B'] = { empresa: 'B' };
  otra.estado.carpeta = '/B';
  // Desde que abre, y antes de seguir, nadie más toca esa carpeta.
  assert.equal((await otra.copiaInicialDe('/B'))?.retomada, true);
  await otra.retomar();
  await hasta(
    async () =>
      (await otra.respuestas.copiaDeFondo('cliente', comoTrabajo('/B')))?.estado === 'lista',
  );
  await hasta(() => readFileSync(join(una.datos, 'copias_de_fondo.json'), 'utf8') === '[]');
  assert.deepEqual(otra.notas, [], 'quien la está viendo no necesita que le avisen');
});

test('una carpeta ocupada se vuelve a intentar; la de una auditoría que ya no está, no', async () => {
  let veces = 0;
  const una = aplicacion(async () => (++veces < 4 ? OCUPADA : LISTA));
  una.altas['/A'] = {};
  await una.respuestas.copiarDeFondo('cliente', comoTrabajo('/A'));
  const acabo = async () => {
    await hasta(async () => !(await una.copiaInicialDe('/A')));
    return una.respuestas.copiaDeFondo('cliente', comoTrabajo('/A'));
  };
  assert.deepEqual([(await acabo())?.estado, veces], ['lista', 4]);
  una.altas['/A'] = undefined;
  await una.respuestas.copiarDeFondo('cliente', comoTrabajo('/A'));
  const { estado, error } = (await acabo())!;
  assert.deepEqual([estado, error], ['fallo', 'Esa auditoría ya no está en esta compu.']);
});

test('la que halló ocupada su carpeta sigue en cuanto acaba la otra copia', async () => {
  let soltar = () => {};
  const laOtra = new Promise<typeof LISTA>(listo => {
    soltar = () => listo(LISTA);
  });
  const contestan = [laOtra, OCUPADA];
  const una = aplicacion(async () => contestan.shift() ?? LISTA, { espera: 3_600_000 });
  una.altas['/A'] = {};
  const A = comoTrabajo('/A');
  const seVe = una.respuestas.copiar('equipo', A);
  await una.respuestas.copiarDeFondo('equipo', A);
  await hasta(() => contestan.length === 0);
  soltar();
  await seVe;
  const tope = Date.now() + 10_000;
  const como = async () => (await una.respuestas.copiaDeFondo('equipo', A))?.estado;
  await hasta(async () => (await como()) === 'lista' || Date.now() > tope);
  assert.equal(await como(), 'lista');
});

test('una primera copia que se cortó sin quedar apuntada se encuentra y sigue', async () => {
  const copiadas: string[] = [];
  const una = aplicacion(async (_, { cwd }) => {
    copiadas.push(cwd!);
    return LISTA;
  });
  for (const [nombre, termino] of [
    ['cortada', ''],
    ['completa', '2026-01-01T00:00:00.000Z'],
  ]) {
    const espejo = join(una.datos, nombre!);
    mkdirSync(join(espejo, '_control'), { recursive: true });
    const copia = { en_curso: true, termino, desde: '2026-01-01T00:00:00.000Z', pid: 5 };
    writeFileSync(join(espejo, '_control/estado.json'), JSON.stringify({ copia }));
    una.altas[`/${nombre}`] = { ejercicios: { 2026: { espejos: { cliente: espejo } } } };
  }
  await una.retomar();
  await hasta(
    async () =>
      (await una.respuestas.copiaDeFondo('cliente', comoTrabajo('/cortada')))?.estado === 'lista',
  );
  assert.deepEqual(copiadas, ['/cortada']);

  // En un disco lento la auditoría no contesta a la primera: se busca otra vez.
  const { '/cortada': alta } = una.altas;
  const lenta = aplicacion(async (_, { cwd }) => {
    copiadas.push(cwd!);
    return LISTA;
  });
  let contesta = false;
  Object.defineProperty(lenta.altas, '/lenta', {
    enumerable: true,
    get() {
      if (!contesta) throw new NoContesta();
      return alta;
    },
  });
  await lenta.retomar();
  contesta = true;
  await hasta(async () => {
    await lenta.retomar();
    return copiadas.includes('/lenta');
  });
});

test('la copia que se cortó espera al disco de su auditoría; y la que se preparaba se copia sola si la página no la retoma', async () => {
  const cliente = carpetaPasajera();
  const trabajo = comoTrabajo('/A');
  const conCopiaEn = (espejo: string) => ({
    ejercicios: { 2026: { carpetas: { cliente }, espejos: { cliente: espejo } } },
  });
  const alta = conCopiaEn('/A (espejos)/2026/cliente');
  const comoVa = async (una: ReturnType<typeof aplicacion>) =>
    (await una.respuestas.copiaDeFondo('cliente', trabajo))?.estado;
  const cortada = aplicacion(() => new Promise(() => {}));
  cortada.altas['/A'] = alta;
  await enElAno('/A', '2026', () => cortada.respuestas.copiarDeFondo('cliente', trabajo));
  const una = aplicacion(async () => LISTA, { datos: cortada.datos });
  let conectado = false;
  Object.defineProperty(una.altas, '/A', {
    enumerable: true,
    get() {
      if (!conectado) throw new SinCarpeta();
      return alta;
    },
  });
  await una.retomar();
  await new Promise(listo => setTimeout(listo, 20));
  assert.deepEqual([await comoVa(una), una.notas], [undefined, []]);
  conectado = true;
  await una.sigue.enVista!('/A');
  await hasta(async () => (await comoVa(una)) === 'lista');

  const preparaba = aplicacion(async () => LISTA);
  const datos = { trabajo: comoTrabajo('/A', '2026'), cliente, equipo: null, legajo: null };
  await preparaba.respuestas.empiezaPreparacion(datos);
  const otra = aplicacion(async () => LISTA, { datos: preparaba.datos });
  // La que cambió de carpeta espera a que se escojan las suyas: ahí ya no van sus copias.
  Object.assign(otra.altas, { '/se movió': alta, '/A': alta });
  await otra.retomar();
  assert.equal(await comoVa(otra), undefined, 'la página la puede retomar');
  await hasta(async () => {
    await otra.retomar();
    return (await comoVa(otra)) === 'lista';
  });
  assert.equal(await otra.respuestas.copiaDeFondo('cliente', comoTrabajo('/se movió')), null);
});

test('la que nunca empezó espera al disco de su cliente, y la que deja de contestar en su turno lo conserva al volver', async () => {
  let sigue = () => {};
  const una = aplicacion(async (_, { cwd }) => {
    if (cwd === '/primera') await new Promise<void>(listo => (sigue = listo));
    return LISTA;
  });
  const cliente = join(carpetaPasajera(), 'disco');
  const calladas = new Set(['/muda']);
  for (const cual of ['/primera', '/segunda', '/muda'])
    Object.defineProperty(una.altas, cual, {
      enumerable: true,
      get() {
        if (calladas.has(cual)) throw new NoContesta();
        const espejos = { cliente: `${cual} (espejos)/2026/cliente` };
        return { ejercicios: { 2026: { carpetas: { cliente }, espejos } } };
      },
    });
  const comoVa = async () =>
    (await una.respuestas.copiaDeFondo('cliente', comoTrabajo('/segunda')))?.estado;
  const buscar = (quedo?: string) =>
    hasta(async () => {
      await una.retomar();
      return (await comoVa()) === quedo;
    });
  await buscar(undefined);
  mkdirSync(cliente);
  await buscar('en_fila');
  calladas.add('/segunda');
  await buscar(undefined);
  calladas.clear();
  await buscar('en_fila');
  sigue();
  await hasta(async () => (await comoVa()) === 'lista');
});

test('si una copia está entera lo dice ella misma: la que falló se vuelve a ofrecer, y la que nunca empezó, empieza', async () => {
  const copiadas: string[] = [];
  const una = aplicacion(async ([rol], { cwd }) => {
    copiadas.push(`${rol} ${cwd}`);
    return LISTA;
  });
  const carpeta = (...partes: string[]) => {
    const ruta = join(una.datos, ...partes);
    mkdirSync(ruta, { recursive: true });
    return ruta;
  };
  const [cliente, equipo, legajo] = ['c', 'e', 'l'].map(rol => carpeta(rol)) as [
    string,
    string,
    string,
  ];
  const espejos = { cliente: carpeta('ec'), equipo: carpeta('ee'), legajo: carpeta('el') };
  const dice = (espejo: string, origen: string, copia: object) => {
    mkdirSync(join(espejo, '_control'), { recursive: true });
    writeFileSync(join(espejo, '_control/estado.json'), JSON.stringify({ origen, copia }));
  };
  const termino = '2026-01-01T00:00:00.000Z';
  // La del cliente se escogió otra vez y no se alcanzó a copiar.
  dice(espejos.cliente, legajo, { en_curso: false, termino });
  dice(espejos.equipo, equipo, { en_curso: false, termino: '', error: 'Se llenó el disco.' });
  dice(espejos.legajo, legajo, { en_curso: false, termino });
  const ejercicios = { 2026: { carpetas: { cliente, equipo, legajo }, espejos } };
  Object.assign(una.altas, { '/A': { ejercicios }, '/preparando': { ejercicios } });
  const preparando = { trabajo: '/preparando', cliente, equipo, legajo };
  await enElAno('/preparando', '2026', () => una.respuestas.empiezaPreparacion(preparando));
  await una.retomar();
  await hasta(
    async () =>
      (await una.respuestas.copiaDeFondo('cliente', comoTrabajo('/A')))?.estado === 'lista',
  );
  const delEquipo = async () => {
    const { estado, error } = (await una.respuestas.copiaDeFondo('equipo', comoTrabajo('/A')))!;
    return [estado, error];
  };
  assert.deepEqual(await delEquipo(), ['fallo', 'Se llenó el disco.']);
  assert.deepEqual(copiadas, ['cliente /A']);
  await una.respuestas.copiarDeFondo('equipo', comoTrabajo('/A'));
  await hasta(async () => (await delEquipo())[0] === 'lista');
  assert.deepEqual(copiadas, ['cliente /A', 'equipo /A']);
});

test('una preparación cortada se retoma en su auditoría; la de otra no la borra', async () => {
  const una = aplicacion(async () => LISTA);
  una.altas['/A'] = {};
  const datos = { trabajo: comoTrabajo('/A'), cliente: '/c', equipo: null, legajo: null };
  await una.respuestas.empiezaPreparacion(datos);
  await una.respuestas.terminaPreparacion('/B');
  const otra = aplicacion(async () => LISTA, { datos: una.datos });
  otra.altas['/A'] = {};
  assert.deepEqual(await otra.respuestas.preparacionCortada(), datos);
  assert.equal(otra.estado.carpeta, '/A');
  await otra.respuestas.terminaPreparacion('/A');
  assert.equal(await otra.respuestas.preparacionCortada(), null);

  // La de un año, con otro de la misma a la vista: se entra al que se prepara.
  otra.altas['/A'] = { ejercicios: { 2025: {}, 2026: {} } };
  const del2025 = { ...datos, trabajo: comoTrabajo('/A', '2025') };
  await enElAno('/A', '2025', () =>
    otra.respuestas.empiezaPreparacion({ ...datos, trabajo: '/A' }),
  );
  // No se cortó: sólo se cerró la ventana.
  assert.deepEqual(await otra.respuestas.preparacionCortada(), { ...del2025, sigue: true });
  assert.equal(otra.estado.ejercicio, '2025');
});

test('lo que el asistente pidió del legajo se copia mientras trabaja, y sin nada pedido no corre nada', async () => {
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  const pedido: string[] = [];
  const una = aplicacion(async ([que], { cwd }) => {
    pedido.push(`${que} ${cwd === trabajo}`);
    return { codigo: 0, salida: '{"ok": true}' };
  });
  una.altas[trabajo] = {};
  una.estado.trabaja = true;
  for (const pedidos of [[], [{ ejercicio: '2026', archivos: ['Informe.pdf'] }]]) {
    const ruta = join(trabajo, '_control/legajo_por_traer.json');
    writeFileSync(ruta, JSON.stringify({ pedidos }));
    await una.traerDelLegajo();
  }
  assert.deepEqual(pedido, ['pedidos true']);
});

test('antes de una revisión se copia lo nuevo, y se da por revisado sólo cuando el asistente lo supo', async () => {
  const pedido: string[] = [];
  const por_revisar = { hasta: 70, cuantos: 2, en: '/copia' };
  const archivos = [
    { archivo: 'Bancos/mayo.pdf', que: 'nuevo' },
    { archivo: 'balanza.xlsx', que: 'cambio' },
  ];
  const dicho = {
    cuenta: { nuevo: 1, cambio: 1 },
    por_revisar: { ...por_revisar, archivos, demas: [] },
  };
  const una = aplicacion(async args => {
    pedido.push(args.slice(0, 3).join(' '));
    return args[0] === 'cliente'
      ? { codigo: 0, salida: JSON.stringify(dicho) }
      : { codigo: 1, salida: 'Se llenó el disco.' };
  });
  una.altas['/A'] = {};
  const llego = await una.traerLoNuevo('/A', true);
  assert.match(
    llego!.nota,
    /2 archivos por revisar\. Están en \/copia:\n- Bancos\/mayo\.pdf\n- balanza\.xlsx \(cambió\)/,
  );
  assert.match(
    llego!.nota,
    /No se pudo poner al día la copia de lo que reúne el equipo: Se llenó el disco\./,
  );
  assert.deepEqual(pedido, ['cliente --sola --json', 'equipo --sola --json']);
  await llego!.dicho();
  assert.deepEqual(pedido.slice(2), ['cliente --revisado 70']);
  // Para un solo papel, lo demás sigue por revisar.
  assert.doesNotMatch((await una.traerLoNuevo('/A', false))!.nota, /mayo/);
  // Tampoco lo que sigue en la nube se da por faltante.
  Object.assign(dicho, { sin_bajar: ['abril.pdf'] });
  assert.match(
    (await una.traerLoNuevo('/A', false))!.nota,
    /al día\.\nDe la carpeta del cliente no se pudieron copiar 1 archivo/,
  );
});

test('lo que se manda desde el chat llega a su copia enseguida, o se dice que todavía no', async () => {
  const subido = 'Del chat/2026-10-09/Balanza.xlsx';
  const contestan = [{}, { sin_bajar: [subido] }].map(falta => ({
    codigo: 0,
    salida: JSON.stringify({ sin_bajar: [], por_revisar: { en: '/copia' }, ...falta }),
  }));
  const ocupada = { codigo: 4, salida: '{"ocupada": true}' };
  const una = aplicacion(async ([que]) => {
    assert.equal(que, 'equipo');
    return contestan.shift() ?? ocupada;
  });
  una.altas['/A'] = {};
  const llega = () => una.traerDelEquipo('/A', [subido]);
  assert.deepEqual([await llega(), await llega(), await llega()], ['/copia', null, null]);
});

test('las copias de un equipo se ponen al día una vez por cada hora de la rutina', async () => {
  const dia = (texto: string) => new Date(texto).getTime();
  const casos: [string, string | undefined, string | null][] = [
    ['2026-10-12T07:59', '2026-10-09T08:01', null], // lunes; se copió el viernes
    ['2026-10-12T08:00', '2026-10-09T08:01', '2026-10-12T08:00'],
    ['2026-10-13T10:00', '2026-10-09T08:01', '2026-10-13T08:00'],
    ['2026-10-11T10:00', undefined, '2026-10-09T08:00'],
  ];
  for (const [ahora, ultima, toca] of casos)
    assert.equal(
      tocaCopia(RUTINA, dia(ahora), ultima && new Date(ultima).toISOString()),
      toca && dia(toca),
    );

  const activo: Record<string, boolean | null> = { '/equipo': true, '/sola': false, '/muda': null };
  const copiadas: string[] = [];
  const una = aplicacion(async ([que, ...resto], { cwd }) => {
    if (que === 'estado') {
      const suyo = activo[cwd!];
      return suyo === null
        ? { codigo: 1, salida: '' }
        : { codigo: 0, salida: JSON.stringify({ activo: suyo }) };
    }
    copiadas.push(`${cwd} ${que} ${resto[0]}`);
    return { codigo: 0, salida: '{"cuenta": {"nuevo": 1, "cambio": 0}}' };
  });
  const alta = { ejercicios: { 2026: {} } };
  Object.assign(una.altas, { '/muda': alta, '/sola': alta, '/equipo': alta });
  await una.vigilarCopiasSolas();
  await una.vigilarCopiasSolas();
  assert.deepEqual(copiadas, ['/equipo cliente --sola', '/equipo equipo --sola']);
  const archivo = join(una.datos, 'copias_solas.json');
  assert.ok(existsSync(archivo));
  // De la que no contestó no se sabe si es de equipo: le sigue tocando.
  assert.deepEqual(Object.keys(JSON.parse(readFileSync(archivo, 'utf8'))).sort(), [
    '/equipo//2026',
    '/sola//2026',
  ]);

  const muchas = Array.from({ length: 90 }, (_, n): [string, CopiaSola] => [
    `/${n}`,
    { cuando: new Date(n).toISOString() },
  ]);
  const quedan = limitar(Object.fromEntries(muchas), ['/0']);
  assert.deepEqual([Object.keys(quedan).length, '/0' in quedan, '/1' in quedan], [81, true, false]);
});

test('la que en la mañana no se pudo, con la red sin conectar, se intenta otra vez ese día', async () => {
  let hora = new Date('2026-10-13T08:00').getTime();
  let hayRed = false;
  let copiadas = 0;
  const una = aplicacion(
    async ([que]) => {
      if (que === 'estado') return { codigo: 0, salida: '{"activo": true}' };
      copiadas++;
      const dicho = hayRed && '{"cuenta": {"nuevo": 1, "cambio": 0}}';
      return dicho ? { codigo: 0, salida: dicho } : { codigo: 1, salida: 'No contesta.' };
    },
    { ahora: () => hora },
  );
  una.altas['/A'] = { ejercicios: { 2026: {} } };
  const van: number[] = [];
  for (const minutos of [0, 10, 30, 60]) {
    hora += minutos * 60_000;
    await una.vigilarCopiasSolas();
    van.push(copiadas);
    hayRed = true;
  }
  assert.deepEqual(van, [2, 2, 4, 4]);
});

test('las de la auditoría que se ve esperan a su revisión del día, y si no corre se copian solas', async () => {
  let hora = new Date('2026-10-13T08:00').getTime();
  let copiadas = 0;
  const una = aplicacion(
    async ([que]) => {
      if (que === 'estado') return { codigo: 0, salida: '{"activo": true}' };
      copiadas++;
      return { codigo: 0, salida: '{"cuenta": {"nuevo": 1, "cambio": 0}}' };
    },
    { ahora: () => hora, rutina: { ...RUTINA, modo: 'sola' } },
  );
  una.altas['/A'] = { ejercicios: { 2026: {} } };
  Object.assign(una.estado, { carpeta: '/A' });
  // La compu despierta a las 9:15, y su revisión es de las 8.
  hora += 75 * MINUTO;
  const seCopio: number[] = [];
  for (let minuto = 0; minuto < 60; minuto++, hora += MINUTO) {
    const antes = copiadas;
    await una.vigilarCopiasSolas();
    if (copiadas > antes) seCopio.push(minuto);
  }
  assert.deepEqual(seCopio, [30]);
});

test('las copias de su equipo se ponen al día solas en cada año abierto, aunque lo del otro se acabe de revisar', async () => {
  const copiadas: string[] = [];
  const una = aplicacion(async ([que], { cwd }) => {
    const ano = anoPedido(cwd);
    if (ano === null) return { codigo: 1, salida: '{"por": "falta_ejercicio"}' };
    if (que === 'estado') return { codigo: 0, salida: JSON.stringify({ activo: ano !== '2024' }) };
    copiadas.push(`${ano} ${que}`);
    return { codigo: 0, salida: '{"cuenta": {"nuevo": 1, "cambio": 0}}' };
  });
  una.altas[una.datos] = { ejercicios: { 2024: {}, 2025: {}, 2026: {} } };
  await enElAno(una.datos, '2026', () => una.traerLoNuevo(una.datos, true));
  await una.vigilarCopiasSolas();
  assert.deepEqual(copiadas, ['2026 cliente', '2026 equipo', '2025 cliente', '2025 equipo']);

  // Con el legajo cerrado se quedan como se firmaron, aunque sea su único año.
  const cerrada = carpetaPasajera();
  mkdirSync(join(cerrada, '_control'));
  const ejercicios = { 2023: { legajo: { cerrado: '2024-05-20T18:00:00.000Z' } } };
  writeFileSync(join(cerrada, '_control/avance.json'), JSON.stringify({ ejercicios }));
  una.altas[cerrada] = { ejercicios: { 2023: {} } };
  await una.vigilarCopiasSolas();
  assert.deepEqual(copiadas.slice(4), []);
});

test('una carpeta que no contesta detiene sólo lo de su auditoría, y el asistente sabe que lo suyo no es de hoy', {
  skip: process.platform === 'win32',
}, async () => {
  const una = aplicacion(
    (_, { cwd }) => (cwd === '/muda' ? new Promise(() => {}) : Promise.resolve(LISTA)),
    { paciencia: 200 },
  );
  const alta = { ejercicios: { 2026: {} } };
  Object.assign(una.altas, { '/muda': alta, '/sana': alta });
  const muda = una.traerLoNuevo('/muda', true);
  assert.ok(await una.traerLoNuevo('/sana', true));
  assert.match((await muda)!.nota, /todavía no acaba, porque trae mucho o porque no contesta/);

  // La primera copia de la que sigue tampoco la espera.
  const cliente = join(una.datos, 'muda');
  execFileSync('mkfifo', [cliente]);
  await assert.rejects(puerta.leer(cliente), NoContesta);
  una.altas['/muda'] = { ejercicios: { 2026: { carpetas: { cliente } } } };
  for (const cual of ['/muda', '/sana'])
    await una.respuestas.copiarDeFondo('cliente', comoTrabajo(cual));
  await hasta(async () => !(await una.copiaInicialDe('/sana')));
  assert.equal((await una.copiaInicialDe('/muda'))?.estado, 'copiando');
});
