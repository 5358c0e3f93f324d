// Las llaves de esta compu no existen para una sesión, aunque le cambien una ruta entre que se revisa y se abre.
import assert from 'node:assert/strict';
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { crearLinux } from '../../../../cimientos/linux/principal/crear.ts';
import { lanzar, terminar } from '../../../../cimientos/programas/principal/lanzar.ts';
import { resultados, type SessionEvent, textoDelResultado } from '../../comun/eventos.ts';
import { abrirAplicacion, armarCasa, sistemaDePrueba } from '../de-prueba.ts';
import { hayCaja } from './caja.ts';

// Sin taparlas, una de cada cuatro lecturas llegaba. Con PRUEBA_LIGAS=60 insiste más que en la suite.
const INTENTOS = Number(process.env.PRUEBA_LIGAS ?? 20);
// Cambia la liga sin parar: una vez a lo que sí puede leer, otra a la llave.
const CAMBIAR = `
import os, sys
while True:
    for lugar in sys.argv[1:]:
        os.symlink(lugar, "otra")
        os.replace("otra", "liga")`;

const casa = await armarCasa();
const guardadas = join(casa.raiz, 'casa', '.varemo');
const sellos = join(guardadas, 'sellos.json');
const sistema = sistemaDePrueba(casa, {
  VAREMO_SELLOS: sellos,
  VAREMO_MICROSOFT: join(guardadas, 'microsoft'),
});
const caja =
  process.platform === 'linux' &&
  (await hayCaja({ sistema, linux: crearLinux(sistema) }, sistema.entorno));

test('una liga que cambia mientras se lee no llega a la llave, ni a la que se escribe después', async t => {
  if (!caja) return t.skip('sin caja no hay quien cambie la liga');
  const guardar = (texto: string) => {
    writeFileSync(`${sellos}.tmp`, texto);
    renameSync(`${sellos}.tmp`, sellos);
  };
  mkdirSync(guardadas, { recursive: true });
  guardar('la llave');
  writeFileSync(join(casa.trabajo, 'nota.txt'), 'lo suyo');
  const eventos: SessionEvent[] = [];
  const app = abrirAplicacion(casa, (_, ev) => eventos.push(ev as SessionEvent), {
    sistema,
    entorno: () => sistema.entorno,
  });
  after(() => app.sesiones.cerrarSesiones());
  app.ver(casa.trabajo);
  assert.ok(await app.canales.abrirSesion());
  async function pide(mensaje: string): Promise<string> {
    const desde = eventos.length;
    await app.canales.enviar(mensaje);
    while (!eventos.slice(desde).some(ev => ev.type === 'result')) await pausa(5);
    const usada = eventos.slice(desde).find(ev => ev.type === 'user')!;
    return textoDelResultado(resultados(usada)[0]!);
  }
  assert.equal(await pide('corre cat nota.txt'), 'lo suyo');
  guardar('la llave de hoy');

  const cambia = lanzar('python3', ['-c', CAMBIAR, 'nota.txt', sellos], {
    cwd: casa.trabajo,
    entorno: sistema.entorno,
  });
  after(() => terminar(cambia, 'SIGKILL'));
  const leidos: string[] = [];
  for (let vez = 0; vez < INTENTOS; vez++) leidos.push(await pide('lee liga'));
  assert.deepEqual(
    leidos.filter(texto => texto.includes('la llave')),
    [],
  );
  assert.ok(leidos.includes('lo suyo'), 'la liga cambiaba');
});
