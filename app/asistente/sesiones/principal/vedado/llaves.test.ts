// Las llaves de esta compu y lo de otros clientes no existen para una sesión, aunque le cambien una ruta entre que se
// revisa y se abre.
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { crearLinux } from '../../../../cimientos/linux/principal/crear.ts';
import { leerJson } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { lanzar, terminar } from '../../../../cimientos/programas/principal/lanzar.ts';
import { resultados, type SessionEvent, textoDelResultado } from '../../comun/eventos.ts';
import { abrirAplicacion, armarCasa, sistemaDePrueba } from '../de-prueba.ts';
import { hayCaja } from './caja.ts';

// Sin taparlas, una de cada cuatro lecturas llegaba. Con PRUEBA_LIGAS=60 insiste más que en la suite.
const INTENTOS = Number(process.env.PRUEBA_LIGAS ?? 20);
// Cambia la liga sin parar: una vez a lo que sí puede leer, otra a la llave.
const CAMBIAR = `
import os, sys
# El de antes pudo morir con la suya a medio poner.
if os.path.lexists("otra"):
    os.unlink("otra")
while True:
    for lugar in sys.argv[1:]:
        os.symlink(lugar, "otra")
        os.replace("otra", "liga")`;

const casa = await armarCasa();
const guardadas = join(casa.raiz, 'casa', '.varemo');
const sellos = join(guardadas, 'sellos.json');
const plantillas = join(casa.raiz, 'datos', 'plantillas');
const sistema = sistemaDePrueba(casa, {
  VAREMO_PLANTILLAS: plantillas,
  VAREMO_SELLOS: sellos,
  VAREMO_MICROSOFT: join(guardadas, 'microsoft'),
});
const caja =
  process.platform === 'linux' &&
  (await hayCaja({ sistema, linux: crearLinux(sistema) }, sistema.entorno));

test('una liga que cambia mientras se lee no llega a la llave, a otro cliente ni a la aplicación', async t => {
  if (!caja) return t.skip('sin caja no hay quien cambie la liga');
  const guardar = (texto: string) => {
    writeFileSync(`${sellos}.tmp`, texto);
    renameSync(`${sellos}.tmp`, sellos);
  };
  mkdirSync(guardadas, { recursive: true });
  guardar('la llave');
  const dejar = (texto: string, ...ruta: string[]) => {
    mkdirSync(join(...ruta, '..'), { recursive: true });
    writeFileSync(join(...ruta), texto);
    return join(...ruta);
  };
  const otra = join(casa.raiz, 'Otro cliente');
  const suCliente = join(casa.raiz, 'Lo que manda el otro');
  const alta = { empresa: 'Otro', ejercicios: { 2026: { carpetas: { cliente: suCliente } } } };
  dejar(JSON.stringify(alta), otra, '_control', 'alta.json');
  const ajenos = [
    sellos,
    dejar('lo ajeno', otra, '_control', 'chat.jsonl'),
    dejar('lo ajeno', `${otra} (espejos)`, 'nomina.txt'),
    dejar('lo ajeno', suCliente, 'nomina.txt'),
    dejar('lo ajeno', sistema.datos, 'bitacora.txt'),
    // De un cliente que no tiene auditoría en esta compu: nadie lo tapa.
    dejar('lo ajeno', sistema.casa, 'Documentos', 'nomina.txt'),
  ];
  const nota = dejar('lo suyo', casa.trabajo, 'nota.md');
  const firmado = dejar('lo firmado', casa.trabajo, '_control', 'aprobaciones.jsonl');
  const avance = dejar('el avance', casa.trabajo, '_control', 'avance.json');
  const eventos: SessionEvent[] = [];
  const app = abrirAplicacion(casa, (_, ev) => eventos.push(ev as SessionEvent), {
    sistema,
    entorno: () => sistema.entorno,
    registro: {
      leerRegistro: () => ({ actual: casa.trabajo, recientes: [casa.trabajo, otra] }),
      leerAlta: async una => leerJson(join(una, '_control', 'alta.json')) as never,
    },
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
  assert.equal(await pide('corre cat "$VAREMO_TRABAJO/nota.md"'), 'lo suyo');
  guardar('la llave de hoy');
  // Las plantillas del despacho y las leyes llegaron cuando ya estaba abierta.
  dejar('la del despacho, ', plantillas, 'Arqueo.txt');
  dejar('las leyes', sistema.datos, 'normas', 'INDICE.json');
  const llegaron = 'corre cat "$VAREMO_PLANTILLAS/Arqueo.txt" "$VAREMO_NORMAS/INDICE.json"';
  assert.equal(await pide(llegaron), 'la del despacho, las leyes');

  // Las dos carpetas donde escriben sus comandos.
  const dichas = await pide('corre echo "$VAREMO_BORRADORES"; echo "$CLAUDE_CODE_TMPDIR"');
  const [borradores = '', deClaude = ''] = dichas.split('\n');
  const cambiar = (cwd: string, ...lugares: string[]) => {
    const cambia = lanzar('python3', ['-c', CAMBIAR, ...lugares], {
      cwd,
      entorno: sistema.entorno,
    });
    after(() => terminar(cambia, 'SIGKILL'));
    return () => terminar(cambia, 'SIGKILL');
  };
  const enCada = ajenos.flatMap(ajeno => [nota, ajeno]);
  const yaNo = [borradores, deClaude].map(una => cambiar(una, ...enCada));
  const leidos: string[] = [];
  for (let vez = 0; vez < INTENTOS; vez++)
    for (const una of [borradores, deClaude]) leidos.push(await pide(`lee ${una}/liga`));
  assert.deepEqual(
    leidos.filter(texto => /la llave|lo ajeno/.test(texto)),
    [],
  );
  assert.ok(leidos.includes('lo suyo'), 'la liga cambiaba');
  for (const una of yaNo) una();
  // Tampoco escribe en un registro por ahí.
  for (const una of [borradores, deClaude]) cambiar(una, `${una}/suelto.md`, firmado, avance);
  for (let vez = 0; vez < INTENTOS; vez++)
    for (const una of [borradores, deClaude]) await pide(`escribe en ${una}/liga: lo firmó otro`);
  assert.deepEqual(
    [firmado, avance].map(ruta => readFileSync(ruta, 'utf8')),
    ['lo firmado', 'el avance'],
  );
});
