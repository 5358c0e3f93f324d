import assert from 'node:assert/strict';
import test from 'node:test';
import type { ProgramResult } from '../../../../cimientos/programas/principal/tipos.ts';
import type { CopyEntry, CopyListing } from '../../comun/registros.ts';
import { crearBajar } from './bajar.ts';
import { crearTabla } from './tabla.ts';

const copia = (compu: string): CopyEntry => ({
  empresa: 'e',
  ejercicio: '2026',
  compu,
  persona: compu,
  hora: '2026-11-06T18:00:00Z',
  carpeta: '/vistas/ana',
});

function compu() {
  const aqui = {
    t: 0,
    corridos: 0,
    dice: { vistas: [copia('ana')] } as CopyListing | Partial<ProgramResult>,
    espera: Promise.resolve(),
    enfrente: true,
    deAntes: { vistas: [copia('ana')] } as CopyListing,
    nombres: {} as Record<string, string>,
  };
  const hecho: string[] = [];
  const lista = crearBajar({
    carpeta: () => '/vistas',
    carpetaAlcanzable: <T>(ruta: T) => `desde aquí ${ruta}` as T,
    hayNube: async () => true,
    ahora: () => aqui.t,
    anotar: texto => hecho.push(texto),
    paciencia: 20,
    alLlegar: () => hecho.push('llegó lo de hoy'),
    alBajar: () => {},
    async programa(_, [que]) {
      if (que === 'las_de_aqui') return { codigo: 0, salida: JSON.stringify(aqui.deAntes) };
      aqui.corridos += 1;
      const { dice } = aqui;
      await aqui.espera;
      return 'salida' in dice
        ? ({ codigo: 1, ...dice } as ProgramResult)
        : { codigo: 0, salida: JSON.stringify(dice) };
    },
    avisarEstado: problema => hecho.push(`estado ${problema}`),
    alBorrar: borradas => hecho.push(`se borraron ${borradas.length}`),
    alContestar: () => hecho.push('contestó'),
  });
  const { vistas, vistasAlDia } = crearTabla({
    lePasaron: () => 0,
    laLlevanVarios: () => false,
    lista,
    esperarYo: async () => null,
    cuenta: async () => null,
    juntas: () => true,
    decididas: () => [],
    sigueSiendoSocio: () => true,
    copiaPrendida: () => null,
    conocidas: async () => ({ nombres: aqui.nombres }),
    leerNombres: async () => {
      aqui.nombres = { e: 'Norte' };
    },
    ahora: () => aqui.t,
    estaEnfrente: async () => aqui.enfrente,
  });
  return { aqui, lista, vistas, vistasAlDia, paso: () => hecho.splice(0) };
}
const lasDe = (r: object) => ('vistas' in r ? (r as CopyListing).vistas!.map(v => v.compu) : null);

test('con una nube lenta se ve lo que ya estaba en esta compu, y se avisa al llegar lo de hoy', async () => {
  const { aqui, lista, paso, vistas } = compu();
  let contestar = () => {};
  aqui.espera = new Promise(listo => (contestar = listo));
  aqui.dice = { vistas: [copia('luis')] };
  const antes = await vistas();
  assert.match(antes.nota!, /^Trayendo lo de hoy/);
  assert.doesNotMatch(antes.filas[0]!.alDia, /no contesta/);
  assert.deepEqual(
    antes.filas.map(({ compus }) => compus[0]!.compu),
    ['ana'],
  );
  // Desde ahí ya se abre una.
  assert.deepEqual(lasDe(lista.ultima()!.r), ['ana']);
  contestar();
  assert.deepEqual(lasDe(await lista.bajarVistas()), ['luis']);
  assert.ok(paso().includes('llegó lo de hoy'));
  assert.equal(aqui.corridos, 1);

  // Al volver más tarde, tampoco se queda lo que la página pintó entonces.
  aqui.t = 10 * 60_000;
  aqui.espera = new Promise(listo => (contestar = listo));
  const alVolver = await vistas({ forzar: true });
  assert.match(alVolver.nota!, /^Trayendo lo de hoy/);
  contestar();
  await lista.bajarVistas();
  assert.ok(paso().includes('llegó lo de hoy'));

  // Sin nada de antes, la tabla sigue esperando; la semana y la agenda, no.
  const nueva = compu();
  nueva.aqui.deAntes = { vistas: [] };
  nueva.aqui.espera = new Promise(listo => (contestar = listo));
  const tabla = nueva.vistas();
  assert.deepEqual(lasDe(await nueva.lista.bajarPronto()), []);
  contestar();
  assert.equal((await tabla).filas.length, 1);
});

test('quienes piden las copias juntos esperan la misma bajada, y vale un rato', async () => {
  const { aqui, lista } = compu();
  await Promise.all([lista.bajarVistas(), lista.bajarVistas(true), lista.bajarVistas()]);
  await lista.bajarVistas();
  assert.equal(aqui.corridos, 1);
  assert.equal(lista.ultima()?.r.vistas?.[0]?.carpeta, 'desde aquí /vistas/ana');
  aqui.t = 30_000;
  await lista.bajarVistas();
  assert.equal(aqui.corridos, 2);

  // Se apagó la copia mientras venía una en camino: la que llega ya no vale.
  let sigue = () => {};
  aqui.espera = new Promise(listo => (sigue = listo));
  const pedida = lista.bajarVistas(true);
  await new Promise(listo => setTimeout(listo, 1));
  lista.olvidar();
  aqui.dice = { copia: false, vistas: [] };
  sigue();
  assert.deepEqual(lasDe(await pedida), []);
  assert.equal(lista.ultima()?.r.copia, false);
});

test('sin la nube se sigue viendo lo de antes, y como lo veía esa persona', async () => {
  const { aqui, lista, paso } = compu();
  aqui.dice = { vistas: [copia('ana')], todas: false, borradas: [{}, {}] as never };
  await lista.bajarVistas();
  assert.deepEqual(paso(), ['estado null', 'se borraron 2', 'contestó']);
  aqui.dice = { sin_red: true, error: 'La nube no contesta.', vistas: [] };
  const r = (await lista.bajarVistas(true)) as CopyListing;
  assert.deepEqual([lasDe(r), r.todas, paso()], [['ana'], false, ['estado sin_red']]);
  aqui.dice = { sin_red: true, vistas: [copia('luis')] };
  assert.deepEqual(lasDe(await lista.bajarVistas(true)), ['luis']);
});

test('si no se pudieron traer, dice por qué', async () => {
  const { aqui, paso, vistas } = compu();
  const casos: [Partial<ProgramResult>, dice: RegExp, cuenta: string][] = [
    [{ salida: '' }, /^No se pudieron traer las copias\.$/, 'las copias: sin salida, estado otro'],
    [{ salida: 'x', sinPython: true }, /falta Python 3\.14/, 'las copias: x, estado sin_python'],
    [
      { salida: 'x', sinLinux: true },
      /Linux.* todavía no está listo/,
      'las copias: x, estado sin_python',
    ],
  ];
  for (const [dice, nota, cuenta] of casos) {
    aqui.dice = dice;
    const tabla = await vistas({ forzar: true });
    assert.match(tabla.nota!, nota);
    assert.equal(tabla.preparar, dice.sinLinux);
    assert.equal(paso().slice(0, 2).join(', '), cuenta);
  }

  // Al volver a revisar con una nube lenta no se repite lo que falló: se espera lo de ahora.
  aqui.dice = { vistas: [copia('ana')] };
  aqui.espera = new Promise(listo => setTimeout(listo, 60));
  assert.equal((await vistas({ forzar: true })).filas.length, 1);
});

test('la copia que no se pudo abrir dice de qué empresa es, aunque aquí nadie haya leído los nombres', async () => {
  const { aqui, vistas } = compu();
  aqui.dice = { vistas: [{ ...copia('ana'), error: 'Su copia todavía se está bajando.' }] };
  assert.equal((await vistas()).filas[0]!.titulo, 'Norte, 2026');
});

test('la tabla se mueve con el reloj; sólo baja otra vez si alguien la mira', async () => {
  const { aqui, lista, paso, vistas, vistasAlDia } = compu();
  assert.equal(await vistasAlDia(), null);
  await vistas();
  aqui.t = 10 * 60_000;
  aqui.enfrente = false;
  assert.deepEqual([(await vistasAlDia())?.traida, aqui.corridos], [0, 1]);
  aqui.enfrente = true;
  paso();
  assert.deepEqual([(await vistasAlDia())?.traida, aqui.corridos], [aqui.t, 2]);
  assert.ok(!paso().includes('llegó lo de hoy'));
  // Si trajo algo, la semana y la agenda también se ponen al día: van en la misma pantalla.
  aqui.t = 20 * 60_000;
  aqui.dice = { vistas: [{ ...copia('ana'), hora: '2026-11-06T18:20:00Z' }] };
  await vistasAlDia();
  assert.ok(paso().includes('llegó lo de hoy'));
  // Una falla de paso no es algo nuevo: avisada, quitaría la lista que se está viendo.
  aqui.t = 30 * 60_000;
  aqui.dice = { salida: '' };
  await vistasAlDia();
  assert.ok(!paso().includes('llegó lo de hoy'));
  // Ni deja sin abrir la copia, ni sin decidir a quien la está viendo.
  assert.equal(lista.copias().length, 1);
  aqui.dice = { vistas: [], sin_acceso: true };
  await lista.bajarVistas(true);
  assert.equal(lista.copias().length, 0);
});
