import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { NoContesta, puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Vuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { avisoFuera, avisoPerdidas } from '../comun/panel.ts';
import { crearDeAntes } from './de_antes.ts';
import { crearEnOneDrive } from './en_onedrive.ts';
import { carpetasPerdidas, crearFuera } from './fuera.ts';

/**
 * Two years with different folders: if the wrong one were picked, /vieja would turn up in the
 * results. The equipo folder matters to carpetasPerdidas, while crearFuera passes on just cliente
 * and legajo.
 */
const alta = (cliente: string, legajo: string, mas: Partial<Alta> = {}): Alta => ({
  ejercicios: {
    2025: { carpetas: { cliente: '/vieja' } },
    2026: { carpetas: { cliente, equipo: '/e', legajo } },
  },
  ...mas,
});

test('el panel nombra sólo las carpetas de este año que el equipo no ve', async () => {
  // Builds a new source per call, so no answer is remembered from one case to the next.
  const fuera = (suya: Alta, personas = 2) =>
    crearFuera({
      personas: async () => personas,
      // The client's folder is marked ajena, which is why the first case reports the legajo alone
      // although neither path is in OneDrive.
      deQuienSon: async () => ({ '/del cliente': 'ajena' }),
    })(async () => suya)({ trabajo: '/t', deFuera: [] } as unknown as Vuelta);
  const una = await fuera(alta('/del cliente', '/legajo'));
  assert.deepEqual(una, [{ rol: 'legajo', ruta: '/legajo' }]);
  assert.deepEqual(avisoFuera(una!), {
    titulo: 'Tu equipo no ve el legajo',
    texto:
      'Tu equipo no ve el legajo: no está en OneDrive. Muévelo a OneDrive y vuelve a elegirlo aquí, para que lo vean todos. Mientras, nada se detiene.',
    botones: ['Volver a elegirlo'],
  });
  // /c has no entry in deQuienSon, so both folders count and the notice turns plural, with one
  // button for each.
  const dos = avisoFuera((await fuera(alta('/c', '/legajo')))!);
  assert.equal(dos.titulo, 'Tu equipo no ve 2 carpetas');
  assert.match(dos.texto, /la carpeta del cliente ni el legajo: no están .* Muévelos/);
  assert.deepEqual(dos.botones, ['Elegir la del cliente', 'Elegir el legajo']);

  // These three give null for different reasons: both paths lie in OneDrive, there is one person
  // in the firm, or the audit is an example, which returns before OneDrive is consulted.
  assert.equal(await fuera(alta('/x/OneDrive/c', '/x/OneDrive - D/l')), null);
  assert.equal(await fuera(alta('/c', '/l'), 1), null);
  assert.equal(await fuera(alta('/c', '/l', { ejemplo: true })), null);
});

test('sin internet se sigue diciendo qué no ve el equipo, y en cuanto regresa se vuelve a preguntar', async t => {
  t.mock.timers.enable({ apis: ['Date'], now: 1e12 });
  let cuantas: number | null = null;
  // One instance serves the whole test, because what it remembers between calls is what is being
  // checked.
  const mirar = crearEnOneDrive({ personas: async () => cuantas });
  const fuera = async () => (await mirar({ cliente: '/c', legajo: null })).fuera;
  assert.equal(await fuera(), undefined);
  // The clock has not moved, so getting an answer now proves that the earlier unknown count was
  // not kept as a result.
  cuantas = 2;
  assert.deepEqual(await fuera(), ['cliente']);
  cuantas = null;
  // Eleven minutes later the count is unknown again, and the last known answer still stands
  // instead of turning undefined.
  t.mock.timers.tick(11 * 60_000);
  assert.deepEqual(await fuera(), ['cliente']);
});

test('la carpeta que no se encuentra o no contesta se dice, con cómo elegirla otra vez', async () => {
  const puerta = {
    // Covers the outcomes carpetasPerdidas tells apart: a throw of NoContesta becomes callada,
    // null means missing, and an object means the folder is there.
    async datos(ruta: string) {
      if (ruta === '/callada') throw new NoContesta();
      return ruta === '/esta' ? {} : null;
    },
  };
  const de = (cliente: string, legajo: string) =>
    carpetasPerdidas(
      async () => alta(cliente, legajo),
      async () => null,
    )({
      trabajo: '/t',
      ejercicio: '2026',
      puerta,
      deFuera: [],
    } as unknown as Vuelta);
  // The equipo folder /e also gets null from the stub, so three roles come back, in the order of
  // ROLES and not in the order the checks finish.
  const perdidas = (await de('/no', '/callada'))!;
  assert.deepEqual(perdidas, [
    { rol: 'cliente' },
    { rol: 'equipo' },
    { rol: 'legajo', callada: true },
  ]);
  const { titulo, texto, botones } = avisoPerdidas(perdidas.slice(0, 1));
  assert.equal(titulo, 'No encuentro la carpeta del cliente');
  assert.match(
    texto,
    /^La carpeta del cliente ya no está donde la elegiste.*puedes seguir trabajando/,
  );
  assert.deepEqual(botones, ['Volver a elegirla']);
  assert.match(
    avisoPerdidas([{ rol: 'legajo' }]).texto,
    /donde lo elegiste: quizá lo movieron.*vuelve a elegirlo\.$/,
  );
});

test('la que faltó al copiarla se puede elegir otra vez en cuanto se dice', async () => {
  let copia = 'copiando';
  const suya: Alta = { ejercicios: { 2026: { carpetas: { cliente: '/usb' } } } };
  // Kept across both calls: the state of the copy is one of its inputs, so going from copiando to
  // fallo makes it look again without waiting for the minute to turn.
  const fuente = carpetasPerdidas(
    async () => suya,
    async () => copia,
  );
  const mirar = () => {
    // No vacia is needed here: without espejos, the check for an emptied folder stops before
    // calling it.
    const puerta = { datos: async () => (copia === 'copiando' ? {} : null) };
    return fuente({ trabajo: '/t', ejercicio: '2026', puerta, deFuera: [] } as unknown as Vuelta);
  };
  assert.equal(await mirar(), null);
  copia = 'fallo';
  assert.deepEqual(await mirar(), [{ rol: 'cliente' }]);
});

test('la que regresa, como el disco que se conecta otra vez, se nota sin esperar al siguiente minuto', async t => {
  // With the clock frozen the minute never turns, so only the folder's own return can make the
  // source stale.
  t.mock.timers.enable({ apis: ['Date'], now: 1e12 });
  const casa = carpetaPasajera();
  const cliente = join(casa, 'usb');
  const fuente = carpetasPerdidas(
    async () => ({ ejercicios: { 2026: { carpetas: { cliente } } } }),
    async () => null,
  );
  const mirar = async () => {
    const vuelta = { trabajo: casa, ejercicio: '2026', puerta, deFuera: [] } as unknown as Vuelta;
    const perdidas = await fuente(vuelta);
    // Running the source fills deFuera with checks, and one that resolves to false means its input
    // has changed. They must therefore be read after fuente has finished.
    const igual = async () => !(await Promise.all(vuelta.deFuera.map(f => f()))).includes(false);
    return { perdidas, igual };
  };
  const { perdidas, igual } = await mirar();
  assert.deepEqual(perdidas, [{ rol: 'cliente' }]);
  assert.equal(await igual(), true);
  // While the folder is missing its change mark joins to an empty text; once it exists the mark
  // has a value, so the comparison fails and the source is read again.
  mkdirSync(cliente);
  assert.equal(await igual(), false);
  assert.equal((await mirar()).perdidas, null);
});

test('la que se quedó sin nada, como al desconectar su disco, se dice; la que nunca tuvo nada, no', async () => {
  const casa = carpetaPasajera();
  const [cliente, copia] = [join(casa, 'usb'), join(casa, 'copia')];
  // The mirror is what separates the two cases: an empty folder is reported if its copy still
  // holds something under archivos.
  const suya = { ejercicios: { 2026: { carpetas: { cliente }, espejos: { cliente: copia } } } };
  const perdidas = () =>
    carpetasPerdidas(
      async () => suya as unknown as Alta,
      async () => null,
    )({ trabajo: casa, ejercicio: '2026', puerta, deFuera: [] } as unknown as Vuelta);
  mkdirSync(cliente);
  mkdirSync(join(copia, 'archivos'), { recursive: true });
  // Both the folder and its copy are empty, so nothing was lost and nothing is reported.
  assert.equal(await perdidas(), null);
  writeFileSync(join(copia, 'archivos', 'Balanza.xlsx'), '');
  // Lo que deja el sistema no es nada.
  writeFileSync(join(cliente, 'desktop.ini'), '');
  // The folder exists, so it comes back as callada and not as missing; desktop.ini does not count
  // as content.
  assert.deepEqual(await perdidas(), [{ rol: 'cliente', callada: true }]);
  writeFileSync(join(cliente, 'Balanza.xlsx'), '');
  assert.equal(await perdidas(), null);
});

test('de lo copiado de una carpeta que se cambió se pregunta hasta que alguien dice de quién era', async () => {
  // The first entry already has quedo and is left out. The other two are pending, which gives
  // Norte and Sur from the last part of their paths and 2 + 3 = 5 files.
  const dichos: Record<string, unknown> = {
    'a.json': { quedo: 'se_queda' },
    'b.json': { carpeta: '/casa/Norte', archivos: 2 },
    'c.json': { carpeta: '/casa/Sur', archivos: 3 },
  };
  const puerta = {
    listar: async (lugar: string) =>
      lugar === join('/copias/cliente', '_control', 'de_antes')
        ? Object.keys(dichos).map(nombre => ({ nombre }))
        : [],
    leerJson: async (ruta: string) => dichos[basename(ruta)],
  };
  const corridos: unknown[] = [];
  const { copiaDeAntes, respuestas } = crearDeAntes({
    enEsta: async (pedido, nombre, args) => {
      corridos.push([pedido, nombre, ...args]);
      // Plays the part of the script by marking each entry as settled, which is why the last look
      // finds nothing left to ask.
      for (const uno of Object.keys(dichos)) dichos[uno] = { quedo: 'se_borro' };
      return { dicho: {} };
    },
  });
  const espejos = { equipo: '/copias/equipo', cliente: '/copias/cliente' };
  const fuente = copiaDeAntes(async () => ({ ejercicios: { 2026: { espejos } } }));
  const mirar = () =>
    fuente({ trabajo: '/t', ejercicio: '2026', puerta, deFuera: [] } as unknown as Vuelta);
  assert.deepEqual(await mirar(), { rol: 'cliente', carpetas: ['Norte', 'Sur'], archivos: 5 });
  const trabajo = '/t' as Trabajo;
  assert.deepEqual(await respuestas.copiaDeAntes({ rol: 'cliente', deOtro: true }, trabajo), {
    ok: true,
  });
  assert.deepEqual(corridos, [[{ trabajo }, 'espejo_carpeta.py', 'cliente', '--de-otro', 'si']]);
  assert.equal(await mirar(), null);
});
