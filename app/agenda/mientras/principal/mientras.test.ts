import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Avance, Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { crearMientras } from './crear.ts';

const HORA = 3_600_000;

test('una ausencia se cuenta al volver, hasta «Entendido»; sin nadie enfrente no se anota nada', async () => {
  const datos = carpetaPasajera();
  const aqui = {
    abierta: '/a',
    ano: null as string | null,
    hora: Date.UTC(2026, 0, 5),
    sinUso: 0,
    minimizada: false,
    limites: null as unknown,
    alHallar: () => {},
  };
  const avance = { rubros: [], papeles: [{ rubro: '1', nombre: 'Caja', estado: 'listo' }] };
  const abrir = () =>
    crearMientras({
      abierta: () => aqui.abierta,
      registro: { ejercicioEnVista: async () => aqui.ano },
      datos,
      estado: { ventana: { visible: true, minimizada: async () => aqui.minimizada } },
      escritorio: { segundosSinUso: async () => aqui.sinUso },
      limites: () => aqui.limites,
      alHallar: () => aqui.alHallar(),
      delEquipo: async () => [],
      entendidoDelEquipo: () => {},
      fallas: async () => [],
      entendidoDeLasFallas: () => {},
      ahora: () => aqui.hora,
    } as never);
  const mirar = async (mientras: ReturnType<typeof abrir>) => {
    const clave = mientras.clave(
      async () => avance as unknown as Avance,
      async () => [] as Corrida[],
      async () => [{ estado: 'abierta' }],
    );
    const { abierta: trabajo, ano: ejercicio } = aqui;
    return enElAno(trabajo, ejercicio, () => clave(nuevaVuelta(trabajo, puerta, ejercicio)));
  };

  const leer = (pct: number) => {
    aqui.limites = { semana: { pct, hasta: null }, cuando: aqui.hora };
  };

  leer(20);
  const antes = abrir();
  await antes.revisarAusencia();
  assert.equal(await mirar(antes), null, 'la primera vez no hay de qué contar');

  // Toda la noche sin nadie, con la aplicación abierta y después minimizada.
  for (const [horas, sinUso, minimizada] of [
    [2, 300, false],
    [5, 0, true],
  ] as const) {
    Object.assign(aqui, { hora: aqui.hora + horas * HORA, sinUso, minimizada });
    await antes.revisarAusencia();
  }
  Object.assign(aqui, { sinUso: 0, minimizada: false });

  // La aplicación se cierra antes de que la persona lo dé por leído: sigue ahí al abrirla.
  const alVolver = abrir();
  await alVolver.revisarAusencia();
  await new Promise<void>(listo => {
    aqui.alHallar = listo;
    alVolver.contar('/a', ['Ordenó un papel']);
  });
  assert.equal((await mirar(alVolver))?.horas, 7);
  const despues = abrir();
  // El panel que se arma mientras se revisa ya la trae.
  void despues.revisarAusencia();
  const sigue = await mirar(despues);
  // Del límite todavía no se sabe nada nuevo: no es que no se haya gastado.
  assert.deepEqual([sigue?.horas, sigue?.hechos, sigue?.gasto], [7, ['Ordenó un papel'], null]);
  // Lo que gasta ya de vuelta no se fue sin ella.
  for (const pct of [31, 60]) {
    aqui.hora += 60_000;
    leer(pct);
    await despues.revisarAusencia();
    assert.match((await mirar(despues))!.gasto!, /^11 puntos .* a 31 %/);
  }
  // Lo de otra auditoría no la da por leída.
  await despues.respuestas.mientrasEntendido([], comoTrabajo('/b'));
  assert.ok(await mirar(despues));
  // Lo que hizo cuando ya lo estaba leyendo se dice después.
  await new Promise<void>(listo => {
    aqui.alHallar = listo;
    despues.contar('/a', ['Repuso “Bancos”']);
  });
  const entendido = (...hechos: string[]) =>
    despues.respuestas.mientrasEntendido(hechos, comoTrabajo('/a'));
  await entendido('Ordenó un papel');
  assert.deepEqual((await mirar(despues))?.hechos, ['Repuso “Bancos”']);
  await entendido('Repuso “Bancos”');
  assert.equal(await mirar(despues), null);
  const otraVez = abrir();
  await otraVez.revisarAusencia();
  assert.equal(await mirar(otraVez), null, 'lo leído no regresa');

  // Con dos años abiertos, leer lo de uno no da por leído lo del otro.
  const pasarPor = async (ano: string) => {
    aqui.ano = ano;
    await despues.revisarAusencia();
    return (await mirar(despues))?.horas ?? null;
  };
  assert.deepEqual([await pasarPor('2025'), await pasarPor('2026')], [null, null]);
  aqui.hora += 4 * HORA;
  assert.deepEqual([await pasarPor('2025'), await pasarPor('2026')], [4, 4]);
  await enElAno('/a', '2026', () => entendido());
  assert.deepEqual([await pasarPor('2025'), await pasarPor('2026')], [4, null]);
  // Ni lo que la aplicación hizo en uno se dice en el otro: sus papeles se llaman igual.
  await new Promise<void>(listo => {
    aqui.alHallar = listo;
    enElAno('/a', '2025', () => despues.contar('/a', ['Repuso “Caja”']));
  });
  assert.equal(await mirar(despues), null);
  aqui.ano = '2025';
  assert.deepEqual((await mirar(despues))?.hechos, ['Repuso “Caja”']);
  // Y se va con la auditoría, si cambia de carpeta.
  await despues.sigue.cerrada('/a', true, '/b');
  aqui.abierta = '/b';
  assert.deepEqual((await mirar(despues))?.hechos, ['Repuso “Caja”']);

  // Con el reloj de la compu atrasado o adelantado unos días, y luego bien puesto, nadie se fue.
  aqui.abierta = '/c';
  const hora = aqui.hora;
  for (const [horas, cuenta] of [
    [0, null],
    [-400 * 24, null],
    [1, null],
    [400 * 24, 400 * 24 - 1],
    [2, null],
    [6, 4],
  ] as const) {
    aqui.hora = hora + horas * HORA;
    assert.equal(await pasarPor('2026'), cuenta, `a las ${horas}`);
  }

  for (let i = 0; i < 60; i++) {
    aqui.abierta = `/otra-${i}`;
    aqui.hora += 1000;
    await despues.revisarAusencia();
  }
  const vistas = Object.keys(JSON.parse(readFileSync(join(datos, 'visto.json'), 'utf8')));
  assert.deepEqual([vistas.length, vistas.includes('/a')], [60, false]);
});

test('si lo que se vio no se deja leer un momento, al minuto todavía se sabe que la persona se fue', async () => {
  const datos = carpetaPasajera();
  const visto = join(datos, 'visto.json');
  const trabajo = comoTrabajo('/a');
  const t = new Date(Date.now() - 7 * HORA).toISOString();
  mkdirSync(visto);
  const yaSeDeja = () => {
    rmSync(visto, { recursive: true });
    writeFileSync(visto, JSON.stringify({ [trabajo]: { t } }));
    return null;
  };
  let deja = yaSeDeja as () => null;
  let halladas = 0;
  const { revisarAusencia } = crearMientras({
    abierta: () => '/a',
    registro: { ejercicioEnVista: async () => null },
    datos,
    estado: { ventana: { visible: true, minimizada: async () => false } },
    escritorio: { segundosSinUso: async () => 0 },
    limites: () => deja(),
    alHallar: () => halladas++,
  } as never);
  await revisarAusencia();
  deja = () => null;
  if (statSync(visto).isDirectory()) yaSeDeja();
  await revisarAusencia();
  assert.equal(halladas, 1);
});

test('si la auditoría cambia de carpeta todavía se sabe que la persona se fue', async () => {
  const aqui = { abierta: '/a', hora: Date.UTC(2026, 0, 5) };
  const { clave, revisarAusencia, sigue } = crearMientras({
    abierta: () => aqui.abierta,
    registro: { ejercicioEnVista: async () => '2025' },
    datos: carpetaPasajera(),
    estado: { ventana: { visible: true, minimizada: async () => false } },
    escritorio: { segundosSinUso: async () => 0 },
    limites: () => null,
    alHallar: () => {},
    delEquipo: async () => [],
    fallas: async () => [],
    ahora: () => aqui.hora,
  } as never);
  await revisarAusencia();
  Object.assign(aqui, { abierta: '/b', hora: aqui.hora + 7 * HORA });
  void sigue.cerrada('/a', true, '/b');
  await revisarAusencia();
  const papeles = [{ rubro: '1', nombre: 'Caja', estado: 'listo' }];
  const leer = clave(
    async () => ({ rubros: [], papeles }) as unknown as Avance,
    async () => [],
    async () => [],
  );
  const dice = await enElAno('/b', '2025', () => leer(nuevaVuelta('/b', puerta, '2025')));
  assert.equal(dice?.horas, 7);
});

test('con el legajo cerrado no se dice que algo de otra compu espera a alguien', async () => {
  const paso = { tono: 'ok', texto: 'Luis aprobó 1 papel', papeles: ['Caja'] };
  const espera = { ...paso, texto: '1 terminó en la compu de Luis: espera revisión', leToca: true };
  const mientras = crearMientras({
    datos: carpetaPasajera(),
    limites: () => null,
    delEquipo: async () => [paso, espera],
    fallas: async () => [],
  } as never);
  const dice = async (legajo: object) => {
    const clave = mientras.clave(
      async () => ({ rubros: [], papeles: [], legajo }) as unknown as Avance,
      async () => [],
      async () => [],
    );
    return (await clave(nuevaVuelta('/a', puerta, null)))?.partes.map(({ texto }) => texto);
  };
  assert.deepEqual(await dice({}), [paso.texto, espera.texto]);
  assert.deepEqual(await dice({ cerrado: '2026-05-20' }), [paso.texto]);
});
