import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { programa, python } from '../../../../plugin/de-prueba.ts';
import {
  crearEncargos,
  type Encargos,
} from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { crearCalificacion } from './crear.ts';

const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();

/** Una compu con dos auditorías: «a», en pantalla, y «b», que trabaja por detrás. */
function compu(papel: Partial<Papel>) {
  const casa = carpetaPasajera();
  const datos = join(casa, 'datos');
  mkdirSync(datos);
  const trabajos = ['a', 'b'].map(nombre => join(casa, nombre));
  const alta = { empresa: 'Norte', ejercicios: { 2026: {} } };
  const poner = (trabajo: string, cambios: Partial<Papel>) => {
    const suyo = { rubro: '500', nombre: 'Caja', corrida: 'c1', ...papel, ...cambios };
    const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [suyo] };
    const archivo = join(trabajo, '_control', 'avance.json');
    writeFileSync(archivo, JSON.stringify({ version: 1, ejercicios: { 2026: avance } }));
  };
  for (const trabajo of trabajos) {
    const corrida = join(trabajo, '_control', 'corridas', 'c1');
    mkdirSync(corrida, { recursive: true });
    writeFileSync(join(corrida, 'estado.json'), '{"id":"c1","estado":"terminada"}');
    writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify(alta));
    poner(trabajo, {});
  }
  const [a, b] = trabajos as [string, string];
  /** Los de siempre: al abrir la aplicación se leen otra vez. */
  const abrirEncargos = () => {
    aqui.encargos = crearEncargos({
      datos,
      trabaja: () => aqui.trabaja,
      quedoAMedias: () => aqui.aMedias,
      decirle: async () => assert.fail('lo pide la calificación'),
      conocidas: () => trabajos,
      sePuede: () => true,
      ahora: () => aqui.ahora,
    });
    return aqui.encargos;
  };
  const aqui = {
    a,
    b,
    alta,
    datos,
    poner,
    linux: false,
    asistente: true,
    aMedias: false,
    trabaja: false,
    seDetuvo: false,
    frena: false,
    hacePapeles: false,
    ahora: Date.now(),
    alCorrer: async () => {},
    alPedir: async () => {},
    mandado: [] as string[],
    notificado: [] as string[],
    avisos: [] as string[],
    encargos: null as unknown as Encargos,
    papel: (trabajo: string): Papel =>
      JSON.parse(readFileSync(join(trabajo, '_control', 'avance.json'), 'utf8')).ejercicios[2026]
        .papeles[0],
    abrir: () =>
      crearCalificacion({
        abierta: () => a,
        datos,
        linux: { activo: () => aqui.linux },
        async notificar({ titulo, texto }: { titulo: string; texto: string }) {
          aqui.notificado.push(titulo);
          aqui.avisos.push(texto);
        },
        async programa(nombre: string, args: string[], { cwd }: { cwd: string }) {
          // Otra compu del despacho también la lleva.
          if (nombre === 'equipo.py') return { codigo: 0, salida: '{"activo": true}' };
          const hecho = python([join(RAIZ, 'plugin/programas', nombre), ...args], { cwd });
          await aqui.alCorrer();
          return hecho;
        },
        registro: {
          auditoriasDeLaCompu: async () => trabajos.map(trabajo => ({ trabajo, alta })),
          ejercicioEnVista: async () => '2026',
          leerRegistro: () => ({ recientes: trabajos }),
        },
        async decirle(_: string, { texto }: { texto: string }) {
          await aqui.alPedir();
          return aqui.mandado.push(texto) > 0;
        },
        asistentes: {
          de: (trabajo: string) =>
            trabajo === b && aqui.asistente ? { sesion: {}, desde: Date.now() } : null,
        },
        encargos: abrirEncargos(),
        trabaja: () => aqui.trabaja,
        quedoAMedias: () => aqui.aMedias,
        seDetuvo: () => aqui.seDetuvo,
        frena: () => aqui.frena,
        hacePapeles: () => aqui.hacePapeles,
        ahora: () => aqui.ahora,
      } as never),
  };
  return aqui;
}

test('lo que termina en otra auditoría se avisa y se pide calificar una vez, aunque el disco esté lleno', async () => {
  const aqui = compu({ estado: 'elaborando' });
  // Una carpeta en su lugar: el archivo no se puede leer ni escribir.
  const pedidas = join(aqui.datos, 'calificar.json');
  mkdirSync(pedidas);
  const calificacion = aqui.abrir();
  await calificacion.paso();
  aqui.poner(aqui.b, { estado: 'por_calificar' });
  await calificacion.paso();
  await calificacion.paso();
  assert.deepEqual(aqui.notificado, ['Terminó “Caja”']);
  assert.equal(aqui.mandado.length, 1);
  assert.match(
    aqui.mandado[0]!,
    /^Califica el papel “Caja” del rubro 500 \(Efectivo\): ya terminó/,
  );
  // En cuanto se deja leer, lo que ya se había pedido sigue anotado.
  rmSync(pedidas, { recursive: true });
  writeFileSync(pedidas, JSON.stringify({ [aqui.a]: ['antes'] }));
  const pedido = { trabajo: aqui.b, corridas: ['c2'] };
  await calificacion.respuestas.anotarCalificar(pedido as never);
  const quedo = JSON.parse(readFileSync(pedidas, 'utf8'));
  assert.deepEqual([quedo[aqui.a], quedo[aqui.b].length], [['antes'], 2]);
});

test('de una auditoría con su asistente cerrado no se dice que ya se está calificando', async () => {
  const aqui = compu({ estado: 'elaborando' });
  aqui.asistente = false;
  const calificacion = aqui.abrir();
  await calificacion.paso();
  aqui.poner(aqui.b, { estado: 'por_calificar' });
  await calificacion.paso();
  assert.match(aqui.avisos[0]!, /^El asistente lo califica cuando abras su auditoría/);
  assert.deepEqual(aqui.mandado, []);
});

test('a quien hace papeles en un equipo se le dice quién los aprueba, también por detrás', async () => {
  const aqui = compu({ estado: 'calificando' });
  const { sigue, paso } = aqui.abrir();
  const verla = (carpeta: string) => {
    const avance = { papeles: [aqui.papel(carpeta)] };
    const correcciones = { yo: { rol: null, titular: false, nombre: 'Luis' } };
    const visor = { trabajo: comoTrabajo(carpeta, '2026'), avance, correcciones };
    sigue({ ...visor, equipo: { activo: true } } as never, new Set(['avance']));
  };
  // La de atrás no se ha visto desde que abrió la aplicación.
  aqui.hacePapeles = true;
  await paso();
  verla(aqui.a);
  for (const carpeta of [aqui.a, aqui.b]) aqui.poner(carpeta, { estado: 'listo' });
  verla(aqui.a);
  await paso();
  const dicho = /^Pasó su revisión.*: lo aprueba el encargado o el socio\.$/;
  assert.deepEqual(
    aqui.avisos.map(uno => dicho.test(uno)),
    [true, true],
  );
});

test('una calificación cortada regresa sola una vez; la segunda espera a la persona', async () => {
  const aqui = compu({ estado: 'calificando', desde: hace(10) });
  const calificacion = aqui.abrir();
  await calificacion.respuestas.anotarCalificar({
    trabajo: comoTrabajo(aqui.b),
    corridas: ['c1', '../x'],
  });
  await calificacion.paso();
  assert.match(aqui.papel(aqui.a).nota!, /Varemo la vuelve a pedir sola\.$/);
  assert.equal(aqui.mandado.length, 1, 'la de atrás se pide otra vez en esa misma vuelta');
  assert.match(aqui.mandado[0]!, /hazla otra vez, completa/);

  aqui.poner(aqui.b, { desde: hace(5) });
  await calificacion.paso();
  assert.match(aqui.papel(aqui.b).nota!, /se cortó de golpe 2 veces seguidas/);
  await aqui.abrir().paso();
  assert.equal(aqui.mandado.length, 1);
});

test('de una corrida dañada no se sabe cuántas veces se cortó: el papel regresa y espera a la persona', async () => {
  const aqui = compu({ estado: 'calificando', desde: hace(10) });
  const estado = join(aqui.b, '_control/corridas/c1/estado.json');
  writeFileSync(estado, '{"id":"c1","est');
  const calificacion = aqui.abrir();
  let alVerse: readonly string[] = [];
  aqui.alCorrer = async () => {
    alVerse = await calificacion.clave(nuevaVuelta(aqui.b, puerta));
  };
  await calificacion.paso();
  assert.deepEqual(alVerse, ['sola-no:c1'], 'la página ya no la pide sola en cuanto la ve');
  const { estado: queda, nota } = aqui.papel(aqui.b);
  assert.equal(queda, 'por_calificar');
  assert.match(nota!, /no terminó: .*Pídela con “Calificar” cuando quieras\.$/);
  assert.deepEqual(aqui.mandado, []);
  assert.equal(readFileSync(estado, 'utf8'), '{"id":"c1","est', 'nadie le escribe encima');
  const calificar = ['calificado', '--rubro', '500', '--nombre', 'Caja', '--desde', '-'];
  const { dicho } = programa('avance.py', calificar, {
    cwd: aqui.b,
    entrada: { resultado: 'limpio' },
  });
  assert.equal(dicho.papel.estado, 'listo', 'y se puede calificar');
});

test('donde la sesión pudo seguir en Linux, no se pide a dos', async () => {
  const aqui = compu({ estado: 'calificando', desde: hace(10) });
  aqui.linux = true;
  await aqui.abrir().paso();
  assert.match(aqui.papel(aqui.b).nota!, /Si en unos minutos sigue aquí/);
  assert.deepEqual(aqui.mandado, []);
});

test('la que se quedó a medias porque el asistente se detuvo regresa, y espera a la persona', async () => {
  const aqui = compu({ estado: 'calificando', desde: hace(-1) });
  const calificacion = aqui.abrir();
  const pasan = async (minutos: number) => {
    aqui.ahora += minutos * 60_000;
    await calificacion.paso();
    return aqui.papel(aqui.b).estado;
  };
  aqui.trabaja = true;
  assert.equal(await pasan(30), 'calificando');
  aqui.trabaja = false;
  assert.equal(await pasan(1), 'calificando');
  assert.equal(await pasan(2), 'por_calificar');
  assert.match(aqui.papel(aqui.b).nota!, /el asistente se detuvo\. Pídela con “Calificar”/);
  // Con la sesión ya cerrada, porque pasó a otra auditoría, tampoco se le pide sola al volver.
  aqui.poner(aqui.b, { estado: 'calificando', desde: new Date(aqui.ahora).toISOString() });
  Object.assign(aqui, { asistente: false, seDetuvo: true });
  assert.equal(await pasan(3), 'por_calificar');
  assert.match(aqui.papel(aqui.b).nota!, /el asistente se detuvo/);
  aqui.asistente = true;
  await pasan(1);
  assert.deepEqual(aqui.mandado, []);
  // Ni si la auditoría cambia de carpeta. Lo que sólo se había pedido se pide otra vez: su asistente es otro.
  await calificacion.respuestas.anotarCalificar({ trabajo: comoTrabajo(aqui.b), corridas: ['c2'] });
  await calificacion.mudar(aqui.b, '/otra/b');
  const deHoy = await calificacion.clave(nuevaVuelta('/otra/b', puerta));
  assert.deepEqual(deHoy, ['sola-no:c1']);
});

test('corregido un reloj que iba adelantado, sólo se da por cortada la que ya nadie califica', async () => {
  const aqui = compu({ estado: 'listo' });
  const calificacion = aqui.abrir();
  await calificacion.paso();
  const adelantada = new Date(aqui.ahora).toISOString();
  aqui.ahora -= 3 * 3_600_000;
  await calificacion.paso();
  aqui.trabaja = true;
  aqui.poner(aqui.b, { estado: 'calificando', desde: new Date(aqui.ahora).toISOString() });
  await calificacion.paso();
  assert.equal(aqui.papel(aqui.b).estado, 'calificando');
  // La que se cortó con la hora de antes no espera a que vuelva a ser esa hora.
  Object.assign(aqui, { trabaja: false, asistente: false });
  aqui.poner(aqui.b, { estado: 'calificando', desde: adelantada });
  await aqui.abrir().paso();
  assert.equal(aqui.papel(aqui.b).estado, 'por_calificar');
});

test('si Claude no contestó, se pide calificar otra vez sin que nadie esté', async () => {
  const aqui = compu({ estado: 'por_calificar' });
  aqui.linux = true;
  const calificacion = aqui.abrir();
  const pasan = async (minutos: number) => {
    aqui.ahora += minutos * 60_000;
    await calificacion.paso();
    return aqui.mandado.length;
  };
  aqui.trabaja = true;
  assert.equal(await pasan(0), 1);
  Object.assign(aqui, { trabaja: false, aMedias: true, frena: true });
  assert.equal(await pasan(60), 1, 'se acabó el límite: espera a que se renueve');
  aqui.frena = false;
  assert.equal(await pasan(5), 1);
  assert.equal(await pasan(10), 2);
  // La que ya había empezado se regresa, con su razón.
  aqui.linux = false;
  aqui.poner(aqui.b, { estado: 'calificando', desde: hace(-1) });
  assert.equal(await pasan(10), 2);
  assert.equal(await pasan(10), 3);
  assert.match(aqui.papel(aqui.b).nota!, /porque Claude no contestó\. Varemo la vuelve a pedir/);
  assert.match(aqui.mandado.at(-1)!, /hazla otra vez, completa/);
});

test('lo que el asistente no alcanzó a calificar se pide otra vez, una sola, aunque la persona le pida otra cosa', async () => {
  const aqui = compu({ estado: 'por_calificar' });
  let calificacion = aqui.abrir();
  const acaba = (aMedias: boolean) => {
    Object.assign(aqui, { trabaja: false, aMedias });
    return aqui.encargos.asentar();
  };
  const pasan = async () => {
    for (const _ of [1, 2]) {
      const van = aqui.mandado.length;
      await calificacion.paso();
      aqui.trabaja ||= aqui.mandado.length > van;
    }
    return aqui.mandado.length;
  };
  aqui.trabaja = true;
  assert.equal(await pasan(), 1);
  // Se cerró a media tarea.
  Object.assign(aqui, { trabaja: false });
  calificacion = aqui.abrir();
  assert.equal(await pasan(), 2);
  await acaba(true);
  assert.equal(await pasan(), 2);
  await acaba(false);
  assert.equal(await pasan(), 3, 'Claude ya contesta otras cosas');
  await acaba(false);
  assert.equal(await pasan(), 3, 'lo detuvo la persona');
  calificacion = aqui.abrir();
  assert.equal(await pasan(), 3);
});

test('la que se anotó como pedida y no se alcanzó a pedir, porque se cerró la aplicación, se pide al abrirla', async () => {
  const aqui = compu({ estado: 'por_calificar' });
  // Se cierra en medio: ya nada de lo que siga corre.
  await new Promise<void>(seCierra => {
    aqui.alPedir = () => {
      seCierra();
      return new Promise(() => {});
    };
    void aqui.abrir().paso();
  });
  aqui.alPedir = async () => {};
  const calificacion = aqui.abrir();
  for (const _ of [1, 2]) await calificacion.paso();
  assert.equal(aqui.mandado.length, 1);
});

test('con dos años abiertos, lo que Claude dejó sin calificar se pide otra vez en los dos', async () => {
  const aqui = compu({ estado: 'por_calificar' });
  const deDos = { empresa: 'Norte', ejercicios: { 2025: {}, 2026: {} } };
  Object.assign(aqui.alta, deDos);
  const papel = (corrida: string) => ({
    rubros: [],
    papeles: [{ rubro: '500', nombre: 'Caja', estado: 'por_calificar', corrida }],
  });
  const ejercicios = { 2025: papel('c0'), 2026: papel('c1') };
  writeFileSync(join(aqui.b, '_control/avance.json'), JSON.stringify({ version: 1, ejercicios }));
  const calificacion = aqui.abrir();
  aqui.trabaja = true;
  await calificacion.paso();
  assert.equal(aqui.mandado.length, 2);
  Object.assign(aqui, { trabaja: false, aMedias: true });
  await calificacion.paso();
  aqui.ahora += 10 * 60_000;
  await calificacion.paso();
  assert.equal(aqui.mandado.length, 4);

  ejercicios[2025].papeles[0]!.estado = 'listo';
  writeFileSync(join(aqui.b, '_control/avance.json'), JSON.stringify({ version: 1, ejercicios }));
  await calificacion.paso();
  assert.match(aqui.avisos.at(-1)!, /Norte, 2025/);
});
