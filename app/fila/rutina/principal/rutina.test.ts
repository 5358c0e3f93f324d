import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearEncargos } from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { LimitsRecord } from '../../turnos/comun/registros.ts';
import { crearRutina, type Reserva } from './crear.ts';

const todas = carpetaPasajera();
const el = (dia: number, hora = 0, minutos = 0) => new Date(2026, 9, dia, hora, minutos).getTime();

function compu(reserva?: () => Promise<Reserva>, casa = mkdtempSync(join(todas, 'compu-'))) {
  const [a, b] = [join(casa, 'a'), join(casa, 'b')];
  for (const una of [a, b]) mkdirSync(join(una, '_control'), { recursive: true });
  const dichos: [string, Record<string, unknown>][] = [];
  const aqui = {
    casa,
    a,
    b,
    dichos,
    ahora: el(5, 7),
    carpeta: a as string | null,
    ejercicio: null as string | null,
    pct: 40,
    trabaja: false,
    aMedias: false,
    renueva: 'Oct 7 at 6pm' as string | null,
    /** Lo que pasa mientras se pregunta cuánto va la semana. */
    alPreguntar: async () => {},
    terminadas: [] as string[],
    entorno: {} as NodeJS.ProcessEnv,
  };
  const limites = (): LimitsRecord => ({
    semana: { pct: aqui.pct, renueva: aqui.renueva, hasta: el(7, 18) },
    cinco: null,
    cuando: aqui.ahora,
    historial: [],
  });
  const encargos = crearEncargos({
    datos: join(casa, 'datos'),
    trabaja: () => aqui.trabaja,
    quedoAMedias: () => aqui.aMedias,
    decirle: async () => assert.fail('la pide la página, con lo que llegó'),
    conocidas: () => [a, b],
    sePuede: () => aqui.pct < 100,
    ahora: () => aqui.ahora,
  });
  const rutina = crearRutina({
    abierta: () => aqui.carpeta,
    datos: join(casa, 'datos'),
    estado: {
      ventana: { decir: (canal: string, dato: never) => dichos.push([canal, dato]) },
    } as never,
    foto: false,
    registro: {
      ejercicioEnVista: async () => aqui.ejercicio,
      leerAlta: async () => ({}),
      leerRegistro: () => ({ recientes: [a, b] }),
    } as never,
    sistema: { entorno: aqui.entorno, recursos: casa } as never,
    leerLimites: limites,
    async limitesAhora() {
      await aqui.alPreguntar();
      return limites();
    },
    trabaja: () => aqui.trabaja,
    encargos: () => encargos,
    copiaInicialDe: async () => null,
    ...(reserva && { reservar: reserva }),
    terminar: async (_, fecha) => aqui.terminadas.push(fecha),
    ahora: () => aqui.ahora,
  });
  /** Lo que la página oyó en esa vuelta. */
  const vuelta = async () => {
    await encargos.repetir();
    await rutina.revisarRutina();
    return dichos.splice(0).map(([canal, dato]) => [canal, dato.tipo ?? dato.trabajo]);
  };
  return { ...rutina.respuestas, aqui, vuelta, interior: rutina };
}

const SOLA = { modo: 'sola' as const, hora: '08:00', dias: [1, 2, 3, 4, 5] };

test('la rutina corre una vez: se repite hasta que le llega al asistente', async () => {
  const { aqui, interior, vuelta, guardarRutina, rutinaCorrio } = compu();
  await guardarRutina(SOLA);
  assert.deepEqual(await vuelta(), []);
  aqui.ahora = el(5, 8, 1);
  const toca = [['rutina:toca', aqui.a]];
  assert.deepEqual(await vuelta(), toca);
  assert.deepEqual(await vuelta(), toca, 'la página no pudo');
  await rutinaCorrio({ trabajo: comoTrabajo(aqui.a) });
  assert.deepEqual(await vuelta(), []);
  // Una revisión pedida en la noche es la de ese día, no la del siguiente.
  aqui.ahora = el(5, 23, 30);
  await rutinaCorrio({ trabajo: comoTrabajo(aqui.a), boton: true });
  assert.deepEqual(aqui.terminadas, ['2026-10-05', '2026-10-05']);
  // La que se pide antes de su hora no es la del día: a nadie se le dice que ya se hizo.
  aqui.ahora = el(6, 7);
  await rutinaCorrio({ trabajo: comoTrabajo(aqui.a), boton: true });
  assert.equal(aqui.terminadas.length, 2);
  aqui.ahora = el(6, 8);
  assert.deepEqual(await vuelta(), toca);

  // Lo que gastó se mide cuando el asistente acaba.
  await rutinaCorrio({ trabajo: comoTrabajo(aqui.a) });
  [aqui.ahora, aqui.pct, aqui.trabaja] = [el(6, 8, 30), 41.5, true];
  await interior.revisarMedida();
  aqui.trabaja = false;
  await interior.revisarMedida();
  const [medida, ...mas] = readFileSync(join(aqui.a, '_control/rutinas.jsonl'), 'utf8')
    .trim()
    .split('\n');
  assert.deepEqual([JSON.parse(medida!).semana, JSON.parse(medida!).minutos, mas], [1.5, 30, []]);
});

test('la que ya se hizo hoy no se repite porque la auditoría cambie de carpeta', async () => {
  const { aqui, interior, vuelta, guardarRutina, rutinaCorrio } = compu();
  await guardarRutina(SOLA);
  [aqui.ahora, aqui.ejercicio] = [el(5, 8, 1), '2025'];
  const enSuAno = () => rutinaCorrio({ trabajo: comoTrabajo(aqui.a) });
  await enElAno(aqui.a, '2025', enSuAno);
  await interior.mudar(aqui.a, aqui.b);
  aqui.carpeta = aqui.b;
  assert.deepEqual(await vuelta(), []);
});

test('sólo va atrasada si a su hora estaba cerrada, no si el asistente trabajaba', async () => {
  const { aqui, interior, guardarRutina } = compu();
  await guardarRutina(SOLA);
  const toca = async (dia: number, hora: number, minutos: number) => {
    aqui.ahora = el(dia, hora, minutos);
    await interior.revisarRutina();
    return aqui.dichos.splice(0).at(-1)?.[1];
  };
  const atrasada = async (...cuando: Parameters<typeof toca>) => (await toca(...cuando))?.atrasada;
  for (const minuto of [0, 4, 8, 12, 16]) assert.equal(await atrasada(5, 8, minuto), false);
  assert.equal(await atrasada(6, 9, 30), true);
  assert.equal(await atrasada(6, 9, 31), true);
  // De madrugada, la de hoy todavía no llega: se perdió la de ayer.
  assert.equal((await toca(7, 5, 30))?.dia, 'ayer');
});

test('la que se queda a la vista con su legajo cerrado ya no se revisa cada día', async () => {
  const { aqui, vuelta, guardarRutina } = compu();
  await guardarRutina(SOLA);
  [aqui.ahora, aqui.pct, aqui.ejercicio] = [el(5, 8, 1), 95, '2026'];
  const dejar = (legajo: object) =>
    writeFileSync(
      join(aqui.a, '_control/avance.json'),
      JSON.stringify({ ejercicios: { 2025: {}, 2026: { legajo } } }),
    );
  dejar({ cerrado: '2026-05-20' });
  assert.deepEqual(await vuelta(), []);
  dejar({ cerrado: '2026-05-20', cambios: [{ estado: 'abierto' }] });
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']]);
});

test('si Claude no contestó a la de hoy se le vuelve a pedir, cada vez con más calma', async () => {
  const { aqui, vuelta, guardarRutina, rutinaCorrio } = compu();
  await guardarRutina(SOLA);
  const pedidas: number[] = [];
  for (let minuto = 0; minuto < 8 * 60; minuto += 10) {
    aqui.ahora = el(5, 8, minuto);
    const toca = await vuelta();
    if (toca.length === 0) continue;
    assert.deepEqual(toca, [['rutina:toca', aqui.a]]);
    pedidas.push(minuto);
    await rutinaCorrio({ trabajo: comoTrabajo(aqui.a) });
    aqui.aMedias = pedidas.length < 4;
  }
  assert.deepEqual(pedidas, [0, 20, 40, 80]);

  // La de otra auditoría no hace olvidar ésta; si la persona la regresa a mano, ya no se repite.
  aqui.ahora = el(6, 8);
  aqui.aMedias = true;
  for (const una of [aqui.a, aqui.b]) await rutinaCorrio({ trabajo: comoTrabajo(una) });
  await vuelta();
  // Tampoco la de su otro año, ni se repite en él.
  const enEse = { trabajo: comoTrabajo(aqui.a), boton: true };
  await enElAno(aqui.a, '2025', () => rutinaCorrio(enEse));
  [aqui.ahora, aqui.ejercicio] = [el(6, 20), '2025'];
  assert.deepEqual(await vuelta(), []);
  aqui.ejercicio = null;
  assert.deepEqual(await vuelta(), [['rutina:toca', aqui.a]]);
  await guardarRutina({ ...SOLA, modo: 'mano' });
  assert.deepEqual(await vuelta(), []);
});

test('la que el asistente no acabó se hace al volver a abrir Varemo; la que sí, no', async () => {
  const antes = compu();
  await antes.guardarRutina(SOLA);
  const tocaAlAbrir = async () => {
    const { aqui, vuelta } = compu(undefined, antes.aqui.casa);
    aqui.ahora = antes.aqui.ahora;
    return (await vuelta()).length > 0;
  };
  antes.aqui.ahora = el(5, 9);
  const casos = {
    'a media revisión': [true, false],
    'sin límite': [false, true],
    ya: [false, false],
  };
  for (const [como, [trabaja, aMedias]] of Object.entries(casos)) {
    Object.assign(antes.aqui, { trabaja: true, aMedias: false });
    await antes.rutinaCorrio({ trabajo: comoTrabajo(antes.aqui.a) });
    Object.assign(antes.aqui, { trabaja, aMedias });
    assert.deepEqual(await antes.vuelta(), [], como);
    assert.equal(await tocaAlAbrir(), como !== 'ya', como);
  }
});

test('la que quedó a medias no se junta con la de hoy, ni se salta la pausa de la persona', async () => {
  let reserva: Reserva = { ok: true };
  const { aqui, vuelta, guardarRutina, responderRutina, apartarRutina, rutinaCorrio } = compu(
    async () => reserva,
  );
  await guardarRutina(SOLA);
  const toca = [['rutina:toca', aqui.a]];
  const seQueda = async (cuando: number) => {
    aqui.ahora = cuando;
    assert.deepEqual(await vuelta(), toca);
    assert.equal(await apartarRutina(aqui.a), true);
    Object.assign(aqui, { trabaja: true, aMedias: false });
    await rutinaCorrio({ trabajo: comoTrabajo(aqui.a) });
    Object.assign(aqui, { trabaja: false, aMedias: true });
    await vuelta();
    aqui.aMedias = false;
  };
  await seQueda(el(5, 8));
  aqui.ahora = el(6, 7);
  assert.deepEqual(await vuelta(), [], 'en una hora toca la de hoy');
  await seQueda(el(6, 8));
  [aqui.ahora, aqui.pct] = [el(6, 9), 95];
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']]);
  await responderRutina('pausar');
  assert.deepEqual(await vuelta(), []);
  // Al otro día la hace otra compu: la de ayer ya no hace falta.
  [aqui.ahora, aqui.pct, reserva] = [el(8, 8), 3, { ok: false }];
  assert.deepEqual(await vuelta(), toca);
  assert.equal(await apartarRutina(aqui.a), false);
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'otra']]);
  assert.deepEqual(await vuelta(), []);
});

test('lo que la persona hace mientras se pregunta a Claude no se pierde', async () => {
  const { aqui, interior, vuelta, guardarRutina } = compu();
  await guardarRutina(SOLA);
  aqui.ahora = el(5, 8, 1);
  aqui.alPreguntar = async () => {
    aqui.carpeta = aqui.b;
  };
  assert.deepEqual(await vuelta(), [], 'se abrió otra auditoría');
  aqui.ahora = el(6, 8);
  aqui.alPreguntar = async () => void (await guardarRutina({ ...SOLA, modo: 'mano' }));
  aqui.carpeta = aqui.a;
  assert.deepEqual(await vuelta(), [], 'la regresó a mano');
  assert.equal((await interior.leer()).modo, 'mano');
});

test('con la semana casi llena pregunta una vez, y hace lo que se conteste', async () => {
  const { aqui, vuelta, guardarRutina, responderRutina, rutina, rutinaCorrio, interior } = compu();
  await guardarRutina(SOLA);
  [aqui.ahora, aqui.pct] = [el(5, 8, 1), 95.4];
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']]);
  assert.deepEqual(await vuelta(), []);
  await rutina();
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']], 'la página se volvió a cargar');
  assert.equal((await responderRutina('pausar'))!.pausada, true);
  assert.deepEqual(await vuelta(), []);
  assert.equal((await guardarRutina(SOLA)).pausada, false, 'pidió que corra sola');
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']]);
  await responderRutina('seguir');
  assert.deepEqual(await vuelta(), [['rutina:toca', aqui.a]]);
  // El límite es de la cuenta: en otra auditoría no se avisa otra vez.
  [aqui.ahora, aqui.pct] = [el(6, 8), 100];
  const avisos = [];
  for (const carpeta of [aqui.b, aqui.a]) {
    aqui.carpeta = carpeta;
    avisos.push(...(await vuelta()));
  }
  assert.deepEqual(avisos, [['rutina:aviso', 'agotado']]);
  // Se renovó la semana: la respuesta ya no vale.
  [aqui.ahora, aqui.pct] = [el(8, 8), 3];
  await vuelta();
  assert.equal((await interior.leer()).respuesta, undefined);

  // Sin saber cuándo se renueva, lo que se conteste también vale.
  [aqui.ahora, aqui.pct, aqui.renueva] = [el(9, 8), 95, null];
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']]);
  // Lo que no se pudo guardar se vuelve a preguntar.
  const guardada = join(aqui.a, '../datos/rutina.json');
  rmSync(guardada);
  mkdirSync(join(guardada, 'ocupada'), { recursive: true });
  await assert.rejects(async () => responderRutina('seguir'));
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'pregunta']]);
  rmSync(guardada, { recursive: true });
  await responderRutina('seguir');
  assert.deepEqual(await vuelta(), [['rutina:toca', aqui.a]]);
  // La que ya se pidió no se repite aunque no se pueda anotar.
  rmSync(guardada);
  mkdirSync(join(guardada, 'ocupada'), { recursive: true });
  await assert.rejects(async () => rutinaCorrio({ trabajo: comoTrabajo(aqui.a) }));
  assert.deepEqual(await vuelta(), []);
});

test('en un equipo la hace una sola compu, y las demás copian lo suyo', async () => {
  let reserva: Reserva = {
    espera: true,
    desde: new Date(el(5, 9)).toISOString(),
    mensaje: 'Va Ana.',
  };
  let pedidas = 0;
  const { aqui, interior, vuelta, guardarRutina, apartarRutina, rutinaCorrio } = compu(async () => {
    pedidas++;
    return reserva;
  });
  const toca = [['rutina:toca', aqui.a]];
  await guardarRutina(SOLA);
  aqui.ahora = el(5, 8, 1);
  assert.deepEqual([await vuelta(), await vuelta()], [toca, toca]);
  assert.equal(pedidas, 0, 'mientras aquí no se puede pedir, no se le quita a las demás');
  assert.equal(await apartarRutina(aqui.a), false);
  const aviso = () => String(aqui.dichos.at(-1)?.[1].texto);
  assert.match(aviso(), /^Va Ana\. Tus copias .* sí se ponen al día/);
  assert.deepEqual(await vuelta(), [['rutina:aviso', 'otra']]);
  assert.deepEqual(await vuelta(), [], 'espera su turno sin preguntar cada minuto');
  assert.equal(interior.paraCopias.porOtra(aqui.a), el(5, 8));
  aqui.ahora = el(5, 9);
  reserva = { ok: false };
  assert.deepEqual(await vuelta(), toca);
  assert.equal(await apartarRutina(aqui.a), false);
  assert.deepEqual(await vuelta(), [], 'ya la hizo otra: hoy no se vuelve a intentar');
  assert.equal(await apartarRutina(aqui.b), false);
  reserva = { ok: true };
  aqui.ahora = el(6, 8);
  await vuelta();
  assert.equal(await apartarRutina(aqui.a), true);
  await rutinaCorrio({ trabajo: comoTrabajo(aqui.a) });
  assert.deepEqual([pedidas, aqui.terminadas], [3, ['2026-10-06']]);
  // Con lo de otras compus apagado, las copias no se ponen al día solas.
  aqui.entorno.VAREMO_ENTRE_COMPUS = 'no';
  [aqui.ahora, reserva] = [el(7, 8), { ok: false, mensaje: 'Ya la hizo Ana.' }];
  await vuelta();
  assert.equal(await apartarRutina(aqui.a), false);
  assert.equal(aviso(), 'Ya la hizo Ana.');
});
