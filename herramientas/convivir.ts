// Cada persona tiene su compu, con la aplicación de verdad, y todas se unen a la misma nube suplente. Lo de la carpeta
// del equipo de cada una le llega a las demás tarde, a medias y en desorden, como lo haría OneDrive.
//
// Se usan con JavaScript, desde otra terminal; lo que contesta su `return` se ve ahí:
//   curl -s localhost:PUERTO --data-binary @- <<'JS'
//     const ana = await abrir('ana');
//     await irAlAlta(ana);
//     await darDeAlta(ana, ana.casa);
//     await ana.foto('recien');
//     return ana.texto('#panel');
//   JS
// `abrir(quien)` da la suya (`app/de-prueba.ts` dice qué sabe hacer), abierta o por abrir; `apagar(quien)` la apaga.
// Con `abrir(quien, {}, { nueva: true, leyes: false })` nadie ha usado esa compu: empieza por la bienvenida.
// Lo que se deje en `esto` sigue ahí la próxima vez.
import { copyFileSync, existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import * as dePrueba from '../app/de-prueba.ts';
import { type Aplicacion, abrirAplicacion, carpetaDelDespacho } from '../app/de-prueba.ts';
import { programa } from '../plugin/de-prueba.ts';
import { abrirNube } from '../suplentes/nube/servidor.ts';
import { crearSincronizador } from '../suplentes/sincronizador/sincronizador.ts';

/** Lo que se lee en la pantalla, o los botones que se pueden picar. */
const LEER = (selector: string) =>
  `[...document.querySelectorAll(${JSON.stringify(selector)})].filter(e => e.checkVisibility()).map(e => e.innerText).join('\\n')`;
const BOTONES = `[...document.querySelectorAll('button, a, summary')].filter(e => e.checkVisibility())
  .map(e => (e.id ? '#' + e.id + ' ' : '') + (e.innerText.trim() || e.ariaLabel || '') + (e.disabled ? ' (apagado)' : ''))`;

/** De cada quién, con qué papel entra al despacho. */
export async function convivir(raiz: string, quienes: Record<string, string>): Promise<void> {
  const nube = await abrirNube(join(raiz, 'nube'));
  const casaDe = (quien: string) => join(raiz, quien);
  const equipos = Object.keys(quienes).map(quien => carpetaDelDespacho(casaDe(quien), 'equipo'));
  const sincronizador = crearSincronizador(equipos, 1);
  if (equipos.length > 1) setInterval(sincronizador.paso, 500);

  const abiertas = new Map<string, Aplicacion>();
  async function abrir(quien: string, entorno: NodeJS.ProcessEnv = {}, comoEsta = {}) {
    const casa = casaDe(quien);
    const config = join(casa, '.varemo', 'nube.json');
    if (!existsSync(config)) {
      mkdirSync(join(casa, '.varemo'), { recursive: true });
      const rol = quienes[quien];
      const suya = rol === 'titular' ? nube.config : join(raiz, 'nube', `nube-${rol}.json`);
      // Quien trabaja sin despacho no tiene la suya.
      if (rol !== 'solo') copyFileSync(suya, config);
    }
    const unida = { VAREMO_NUBE_URL: nube.direccion, ...entorno };
    const app = abiertas.get(quien) ?? (await abrirAplicacion(casa, unida, comoEsta));
    abiertas.set(quien, app);
    return {
      ...app,
      casa,
      texto: (selector = 'body') => app.ver<string>(LEER(selector)),
      botones: () => app.ver<string[]>(BOTONES),
      async foto(nombre: string) {
        const archivo = join(raiz, `${quien}-${nombre}.png`);
        writeFileSync(archivo, await app.foto());
        return archivo;
      },
    };
  }
  async function apagar(quien: string) {
    await abiertas.get(quien)?.cerrar();
    abiertas.delete(quien);
  }

  const alcance = {
    ...dePrueba,
    abrir,
    apagar,
    casaDe,
    nube,
    programa,
    sincronizador,
    equipos,
    esto: {},
    esperar: (ms: number) => new Promise(listo => setTimeout(listo, ms)),
  };
  const Guion = Object.getPrototypeOf(async () => {}).constructor as FunctionConstructor;
  const servidor = createServer(async (pedido, respuesta) => {
    const partes: Buffer[] = [];
    for await (const parte of pedido) partes.push(parte);
    try {
      const guion = new Guion(...Object.keys(alcance), Buffer.concat(partes).toString());
      const da: unknown = await guion(...Object.values(alcance));
      respuesta.end(`${typeof da === 'string' ? da : JSON.stringify(da, null, 1)}\n`);
    } catch (error) {
      respuesta.statusCode = 500;
      respuesta.end(`${error instanceof Error ? error.stack : error}\n`);
    }
  });
  servidor.requestTimeout = 0;
  servidor.listen(0, '127.0.0.1', () => {
    const { port } = servidor.address() as AddressInfo;
    writeFileSync(join(raiz, 'puerto'), String(port));
    console.log(`Se les habla en http://127.0.0.1:${port}; la nube está en ${nube.direccion}`);
  });
  process.once('SIGTERM', () => process.exit());
  process.once('SIGINT', () => process.exit());
}
