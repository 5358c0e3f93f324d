import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { nuevoId } from '../comun/espera.ts';
import { abrirAplicacion, armarCasa, oido } from './de-prueba.ts';
import * as guardado from './mensajes/guardado.ts';
import type { Sesion } from './proceso/sesion.ts';

const casa = await armarCasa();
const nueva = (nombre: string) => {
  const trabajo = join(casa.raiz, nombre);
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  return comoTrabajo(trabajo);
};
const dichos = (trabajo: string) =>
  guardado.leer(trabajo).flatMap(uno => (uno.quien === 'persona' ? [uno.texto] : []));

test('lo dicho a una auditoría llega a ésa, y lo escrito no se pierde al guardar la caja', async t => {
  const [una, otra] = [nueva('Una'), nueva('Otra')];
  const app = abrirAplicacion(casa, () => {});
  t.after(() => app.sesiones.cerrarSesiones());
  // Quedó de antes, y la página guarda su caja primero que nada.
  writeFileSync(
    join(una, '_control/en_espera.json'),
    JSON.stringify([{ id: nuevoId(), texto: 'De antes', adjuntos: [] }]),
  );
  app.ver(una);
  await app.canales.guardarEscrito({
    trabajo: una,
    cajas: [{ texto: 'A medias', archivos: [] }],
    esperan: [],
  });
  await app.canales.abrirSesion();
  assert.deepEqual(dichos(una), ['De antes']);

  await app.canales.enviar({ texto: 'No me contestes', visible: 'No me contestes' });
  while (!app.sesiones.enVista()!.ocupada) await pausa(10);
  await pausa(300);
  const id = nuevoId();
  const nota = 'Ejercicio 2025';
  await app.canales.enviar({ texto: 'Mejor no', visible: 'Mejor no', nota, esperar: id });
  // Así queda en la que se apaga con su compu.
  const [espera, apagada] = ['_control/en_espera.json', nueva('Apagada')];
  copyFileSync(join(una, espera), join(apagada, espera));
  await app.sesiones.asistentes.rescatar(apagada);
  assert.deepEqual(
    guardado.leer(apagada).map(uno => 'nota' in uno && uno.nota),
    [nota],
  );
  await app.canales.quitarEspera(id);
  // La página todavía no lo trae en su caja.
  await app.canales.guardarEscrito({ trabajo: una, cajas: [], esperan: [id] });
  assert.equal((await app.canales.loEscrito(una))?.texto, 'Mejor no');
  // Se fue antes de que la página trajera lo guardado.
  const cajas = [{ texto: 'Deprisa', archivos: [] }];
  await app.canales.guardarEscrito({ trabajo: una, cajas, esperan: [], seSuma: true });
  assert.equal((await app.canales.loEscrito(una))?.texto, 'Deprisa\n\nMejor no');

  assert.equal(await app.sesiones.decirle(otra, { texto: 'Sigue', visible: 'Sigue' }), true);
  assert.deepEqual([dichos(una).includes('Sigue'), dichos(otra)], [false, ['Sigue']]);
});

test('quien manda archivos y se va a otra auditoría no tiene que volver a mandarlos', async t => {
  const [una, otra] = [nueva('Con archivos'), nueva('Mientras')];
  let copiados = () => {};
  const app = abrirAplicacion(casa, () => {}, {
    conAdjuntos: async (_, contenido) => {
      await new Promise<void>(listo => (copiados = listo));
      return { contenido };
    },
  });
  t.after(() => app.sesiones.cerrarSesiones());
  const mandarEIrse = async (texto: string, esperar?: string) => {
    app.ver(una);
    await app.canales.abrirSesion();
    const caja = { texto, archivos: ['/x/estado.pdf'] };
    const va = app.canales.enviar({ texto, visible: texto, adjuntos: caja.archivos, esperar }, una);
    // Así la deja la página al irse.
    const cajas = [{ ...caja, ...(esperar && { de: esperar }) }];
    await app.canales.guardarEscrito({ trabajo: una, cajas, esperan: [] });
    app.ver(otra);
    await app.canales.abrirSesion();
    copiados();
    return va;
  };
  assert.equal(await mandarEIrse('No me contestes'), true);
  const id = nuevoId();
  assert.deepEqual(await mandarEIrse('Y éste', id), { espera: true });
  app.ver(una);
  const vuelta = await app.canales.abrirSesion();
  assert.ok(vuelta);
  assert.deepEqual(
    vuelta.esperando.map(uno => uno.id),
    [id],
  );
  assert.equal((await app.canales.loEscrito(una))?.texto, '', 'ni en la caja: saldría dos veces');
  assert.deepEqual(dichos(una), ['No me contestes']);
});

test('lo mandado que ya se dijo no regresa a la caja, aunque en un disco lento se guarde después', async t => {
  const una = nueva('Tarde');
  const app = abrirAplicacion(casa, () => {});
  t.after(() => app.sesiones.cerrarSesiones());
  app.ver(una);
  await app.canales.abrirSesion();
  const va = { texto: 'Hola', archivos: [], t: new Date().toISOString() };
  await app.canales.enviar({ texto: 'Hola', visible: 'Hola' });
  await pausa(5);
  const mas = { texto: 'Oye', archivos: [] };
  await app.canales.guardarEscrito({ trabajo: una, cajas: [va, mas], esperan: [], seSuma: true });
  assert.equal((await app.canales.loEscrito(una))?.texto, 'Oye');
});

test('lo que se escribe mientras se copian unos archivos no se les adelanta', async t => {
  const una = nueva('En orden');
  const app = abrirAplicacion(casa, () => {}, {
    conAdjuntos: (_, contenido) => pausa(100, { contenido }),
  });
  t.after(() => app.sesiones.cerrarSesiones());
  app.ver(una);
  await app.canales.abrirSesion();
  const van = [
    app.canales.enviar({ texto: 'No me contestes', adjuntos: ['/x/estado.pdf'] }),
    app.canales.enviar({ texto: 'Es del banco', esperar: nuevoId() }),
  ];
  assert.deepEqual(await Promise.all(van), [true, { espera: true }]);
});

test('lo que se le pide a una que no se ve mientras su asistente arranca también le llega', async t => {
  const [una, otra] = [nueva('La que se ve'), nueva('Arranca')];
  const app = abrirAplicacion(casa, () => {});
  t.after(() => app.sesiones.cerrarSesiones());
  app.ver(una);
  const primero = app.canales.enviar({ texto: 'Hola', visible: 'Hola' }, otra);
  while (!app.sesiones.asistentes.de(otra)?.sesion) await pausa(1);
  const segundo = app.canales.enviar({ texto: 'Sigue', visible: 'Sigue' }, otra);
  assert.deepEqual(await Promise.all([primero, segundo]), [true, true]);
  assert.deepEqual(dichos(otra), ['Hola', 'Sigue']);
});

test('al asistente con quien ya se platicaba se le dice una vez que la empresa, o quien le escribe, se llama de otro modo', async t => {
  const trabajo = nueva('Con otro nombre');
  const llamar = (empresa: string) =>
    writeFileSync(join(trabajo, '_control/alta.json'), JSON.stringify({ empresa }));
  let escribe = 'Ana Solís';
  const app = abrirAplicacion(casa, () => {}, {
    miNombre: () => escribe,
    conAdjuntos: async () => ({ error: 'No encontré “a.pdf”.' }),
  });
  t.after(() => app.sesiones.cerrarSesiones());
  llamar('Añil, S.A.');
  app.ver(trabajo);
  await app.canales.abrirSesion();
  const decir = (texto: string) => app.canales.enviar({ texto, visible: texto });
  await decir('Uno');
  llamar('Índigo, S.A.');
  await decir('Dos');
  await decir('Tres');
  escribe = 'Luis Mora';
  // Lo que no salió no se lo dijo.
  await app.canales.enviar({ texto: 'Va', visible: 'Va', adjuntos: ['a.pdf'] });
  await decir('Cuatro');
  await decir('Cinco');
  const oyo = () => oido(casa).map(({ texto }) => texto);
  while (!oyo().includes('Cinco')) await pausa(10);
  assert.ok(oyo().includes('Tres'));
  assert.match(
    oyo().find(texto => texto.endsWith('Cuatro'))!,
    /^\[Varemo\] Quien te escribe es Luis Mora:/,
  );
  assert.ok(oyo().includes('Uno'));
  assert.match(
    oyo().find(texto => texto.endsWith('Dos'))!,
    /no se llama “Añil, S\.A\.”, sino “Índ/,
  );
  assert.deepEqual(dichos(trabajo), ['Uno', 'Dos', 'Tres', 'Cuatro', 'Cinco']);
  const { compact: suya } = app.sesiones.enVista()!.sesion as Sesion;
  assert.equal(readFileSync(join(suya!, 'quien.txt'), 'utf8'), 'Luis Mora');
  // Al abrir otra vez lee lo último que platicaron, con el nombre de antes.
  await app.sesiones.cerrarSesiones();
  const otra = abrirAplicacion(casa, () => {});
  t.after(() => otra.sesiones.cerrarSesiones());
  const alta = { empresa: 'Índigo, S.A.', se_llamo: ['Añil, S.A.'] };
  writeFileSync(join(trabajo, '_control/alta.json'), JSON.stringify(alta));
  otra.ver(trabajo);
  await otra.canales.abrirSesion();
  const { compact } = otra.sesiones.enVista()!.sesion as Sesion;
  const platicado = readFileSync(join(dirname(compact!), 'lo_platicado.txt'), 'utf8');
  assert.match(platicado, /Uno.*no se llama “Añil, S\.A\.”, sino “Índ/s);
});

test('lo que el asistente acaba deja de recordarse con su turno; lo que se corta al salir o al cambiar de cuenta, no', async () => {
  const trabajo = nueva('Por detrás');
  const { sesiones } = abrirAplicacion(casa, () => {});
  const { encargos } = sesiones;
  const encargar = async (texto: string) => {
    // La de antes todavía se cierra.
    while (!(await sesiones.decirle(trabajo, { texto, visible: texto }))) await pausa(10);
    await encargos.anotar({ id: texto, trabajo, ejercicio: null });
  };
  const cambiarDeCuenta = () => {
    sesiones.dejarAMedias();
    return sesiones.asistentes.cerrarTodas();
  };
  const salir = () => sesiones.cerrarSesiones({ tope: 100 });
  const seRecuerda = (texto: string) =>
    readFileSync(join(casa.raiz, 'datos/sin_contestar.json'), 'utf8').includes(texto);
  for (const cerrar of [cambiarDeCuenta, salir]) {
    await encargar('Hola');
    while (seRecuerda('Hola')) await pausa(10);
    await encargar('No me contestes');
    await cerrar();
    assert.equal(await encargos.quedo('No me contestes'), true);
  }
});

test('lo escrito es del año en que se escribió', async () => {
  const trabajo = nueva('Dos cajas');
  const { canales, sesiones } = abrirAplicacion(casa, () => {}, {
    registro: {
      leerRegistro: () => ({ actual: null, recientes: [trabajo] }),
      leerAlta: async () => null,
    },
  });
  const en = <T>(ano: string, hacer: () => T) => enElAno(trabajo, ano, hacer);
  const escribe = (ano: string, texto: string) =>
    en(ano, () =>
      canales.guardarEscrito({ trabajo, cajas: [{ texto, archivos: [] }], esperan: [] }),
    );
  await escribe('2025', 'Cierra el legajo');
  await escribe('2026', 'Planea');
  for (const [ano, texto] of [
    ['2025', 'Cierra el legajo'],
    ['2026', 'Planea'],
  ] as const)
    assert.equal((await en(ano, () => canales.loEscrito(trabajo)))?.texto, texto);
  // Esperaba, y se manda otra vez desde el otro.
  const dicho = await en('2025', () => sesiones.conSuAno(trabajo, 'Concilia'));
  assert.match(dicho, /ejercicio 2025/);
  assert.equal(await en('2026', () => sesiones.conSuAno(trabajo, dicho)), dicho);
});

test('al ver otro año de la misma auditoría, lo que el asistente contesta antes de abrir su chat sale una vez', async t => {
  const llego: unknown[] = [];
  const app = abrirAplicacion(casa, (_, dato) => llego.push(dato));
  t.after(() => app.sesiones.cerrarSesiones());
  const trabajo = nueva('Dos años');
  app.ver(trabajo);
  await app.canales.abrirSesion();
  app.ver(trabajo);
  llego.length = 0;
  await app.sesiones.decirle(trabajo, { texto: 'Hola', visible: 'Hola' });
  while (app.sesiones.enVista()!.ocupada) await pausa(10);
  assert.deepEqual(llego, []);
  const abierta = await app.canales.abrirSesion();
  assert.ok(abierta && abierta.chat.at(-1)?.quien === 'asistente');
});

test('lo que se le pide solo dice en el chat quién lo pidió y, con dos años abiertos, de cuál es', async t => {
  const llego: string[] = [];
  const trabajo = nueva('Dos pedidos');
  const app = abrirAplicacion(casa, (_, dato) => llego.push(JSON.stringify(dato)), {
    registro: {
      leerRegistro: () => ({ actual: null, recientes: [trabajo] }),
      leerAlta: async () => ({ ejercicios: { 2025: {}, 2026: {} } }),
    },
  });
  t.after(() => app.sesiones.cerrarSesiones());
  app.ver(trabajo);
  await app.canales.abrirSesion();
  const mensaje = {
    texto: 'Califica',
    visible: 'Califica “Bancos”.',
    nota: 'Lo pidió Varemo solo',
  };
  for (const ano of ['2025', '2026'])
    await enElAno(trabajo, ano, () => app.sesiones.decirle(trabajo, mensaje));
  const notas = guardado.leer(trabajo).flatMap(uno => ('nota' in uno && uno.nota) || []);
  assert.deepEqual(notas, [
    'Lo pidió Varemo solo · Ejercicio 2025',
    'Lo pidió Varemo solo · Ejercicio 2026',
  ]);
  for (const nota of notas) assert.ok(llego.some(uno => uno.includes(nota)));
});

test('si se abre otro año mientras el asistente trabaja, sabe de cuál es lo que hacía', async t => {
  const trabajo = nueva('Otro año');
  const app = abrirAplicacion(casa, () => {}, {
    registro: {
      leerRegistro: () => ({ actual: null, recientes: [trabajo] }),
      leerAlta: async () => ({ ejercicios: { 2025: {}, 2026: {} } }),
    },
  });
  t.after(() => app.sesiones.cerrarSesiones());
  app.ver(trabajo);
  await app.canales.abrirSesion();
  const leyo = () => oido(casa).filter(({ texto }) => texto.includes('abrió también')).length;
  // Libre, lo siguiente que se le pida ya dirá su año.
  await app.sesiones.abrioOtroAno(trabajo, '2026');
  await app.canales.enviar({ texto: 'Revisa los registros', visible: 'Revisa los registros' });
  await app.sesiones.abrioOtroAno(trabajo, '2026');
  const { esperando } = app.sesiones.asistentes.estado(trabajo);
  assert.deepEqual(esperando, [], 'no es un mensaje de la persona');
  while (leyo() === 0) await pausa(10);
  while (app.sesiones.enVista()!.ocupada) await pausa(10);
  assert.equal(leyo(), 1);
  assert.ok(dichos(trabajo).every(uno => !uno.includes('[Varemo]')));
});
