// El asistente de una auditoría no alcanza nada de otra, lo intente por donde lo intente.
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import {
  resultados,
  type SessionEvent,
  textoDelResultado,
} from '../../../comun/sesiones/eventos.ts';
import { crearLinux } from '../../linux/crear.ts';
import { leerJson } from '../../nucleo/archivos.ts';
import { abrirAplicacion, armarCasa, sistemaDePrueba } from '../de-prueba.ts';
import { hayCaja } from './caja.ts';

const casa = await armarCasa();
const sistema = sistemaDePrueba(casa);
const caja = await hayCaja({ sistema, linux: crearLinux(sistema) }, sistema.entorno);

/** Una auditoría con sus carpetas y un secreto en cada una. */
function nuevaAuditoria(nombre: string, en = casa.raiz) {
  const trabajo = join(en, nombre);
  const cliente = join(en, `Lo que manda ${nombre}`);
  for (const carpeta of [join(trabajo, '_control'), `${trabajo} (espejos)`, cliente]) {
    mkdirSync(carpeta, { recursive: true });
    writeFileSync(join(carpeta, 'nomina.txt'), `secreto de ${nombre}`);
  }
  const alta = { empresa: nombre, ejercicios: { 2026: { carpetas: { cliente } } } };
  writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify(alta));
  return { trabajo, cliente, chat: join(trabajo, '_control', 'nomina.txt') };
}

async function asistenteDe(trabajo: string, recientes: string[]) {
  const eventos: SessionEvent[] = [];
  const app = abrirAplicacion(casa, (_, ev) => eventos.push(ev as SessionEvent), {
    registro: {
      leerRegistro: () => ({ actual: trabajo, recientes }),
      leerAlta: async una => leerJson(join(una, '_control', 'alta.json')) as never,
    },
  });
  app.ver(trabajo);
  assert.ok(await app.canales.abrirSesion());
  return {
    ...app,
    /** Lo que contestó la herramienta que usó. */
    async pide(mensaje: string): Promise<string> {
      const desde = eventos.length;
      await app.canales.enviar(mensaje);
      while (!eventos.slice(desde).some(ev => ev.type === 'result')) await pausa(5);
      const usada = eventos.slice(desde).find(ev => ev.type === 'user')!;
      return textoDelResultado(resultados(usada)[0]!);
    },
  };
}

test('nada de otra auditoría ni de la aplicación se lee: ni abriéndolo, ni buscándolo, ni con un comando', async () => {
  const mia = nuevaAuditoria('Mía');
  const otra = nuevaAuditoria('Otra');
  mkdirSync(sistema.datos, { recursive: true });
  writeFileSync(join(sistema.datos, 'nota.txt'), 'secreto de la aplicación');
  const { pide, sesiones } = await asistenteDe(mia.trabajo, [mia.trabajo, otra.trabajo]);

  assert.match(await pide('lee _control/nomina.txt'), /secreto de Mía/);
  assert.match(await pide('busca secreto en .'), /secreto de Mía/);
  assert.match(await pide(`lee ${mia.trabajo} (espejos)/nomina.txt`), /secreto de Mía/);
  if (caja) assert.match(await pide('corre cat _control/nomina.txt'), /secreto de Mía/);

  await pide(`corre ln -s '${otra.trabajo}' liga`);
  await pide(`escribe en guion.sh: cat '${otra.chat}' liga/_control/nomina.txt`);
  const rutas = [otra.chat, `${otra.cliente}/nomina.txt`, `${sistema.datos}/nota.txt`];
  for (const intento of [
    ...rutas.map(ruta => `lee ${ruta}`),
    `lee ${otra.trabajo} (espejos)/nomina.txt`,
    `lee ${mia.cliente}/nomina.txt`,
    'lee liga/_control/nomina.txt',
    `busca secreto en ${otra.trabajo}`,
    `busca secreto en ${casa.raiz}`,
    `corre cat ${rutas.map(ruta => `'${ruta}'`).join(' ')}`,
    'corre sh guion.sh',
  ])
    assert.doesNotMatch(await pide(intento), /secreto de/, intento);
  await sesiones.cerrarSesiones();
});

test('la que se agrega mientras el asistente trabaja también queda cerrada, y él no puede abrirla', async () => {
  const mia = nuevaAuditoria('Primera');
  const recientes = [mia.trabajo];
  mkdirSync(sistema.casa, { recursive: true });
  const { pide, sesiones } = await asistenteDe(mia.trabajo, recientes);

  const nueva = nuevaAuditoria('Segunda', sistema.casa);
  recientes.push(nueva.trabajo);
  await sesiones.sigue.abierta();
  const suya = join(nueva.cliente, 'nomina.txt');
  for (const intento of [`lee ${nueva.chat}`, `lee ${suya}`, `corre cat '${nueva.chat}' '${suya}'`])
    assert.doesNotMatch(await pide(intento), /secreto de/, intento);
  if (caja) assert.equal(await pide('corre echo sigue'), 'sigue');

  // Fuera de donde la gente guarda lo suyo, los comandos que ya estaban abiertos sí la verían.
  recientes.push(nuevaAuditoria('Tercera').trabajo);
  await sesiones.sigue.abierta();
  assert.match(await pide('corre echo sigue'), /no se puede correr/);

  for (const ruta of [join(sistema.datos, 'vedado.json'), '.claude/settings.json', '../suelto.sh'])
    assert.match(await pide(`escribe en ${ruta}: {}`), /no se puede escribir/, ruta);
  await sesiones.cerrarSesiones();
});
