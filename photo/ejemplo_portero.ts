// Una auditoría sembrada con el plugin: un contrato del cliente apartado y lo que todavía no sube.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';
import { paraVer } from '../app/dudas/cliente/comun/ver.ts';
import { pendientesDelEjercicio } from '../app/dudas/pendientes/comun/leer.ts';
import type { Fotografiada } from './tipos.ts';

const SIEMBRA = '../../herramientas/sembrar_portero.py';
const PACIENCIA = 100_000;

/**
 * What the script prints as its JSON. The cast in `sembrar` doesn't check it, so a field the
 * script stopped sending would show up later, when it is used.
 */
interface Sembrada {
  trabajo: string;
  mas: string[];
  lista: object;
  correo: object;
}

async function sembrar({ programa }: Pick<Fotografiada, 'programa'>) {
  const { codigo, salida } = await programa(SIEMBRA, [carpetaPasajera(), '--hoy', '2026-10-20'], {
    limite: PACIENCIA,
  });
  // With a failing exit code the output isn't even parsed. That case and an output without JSON
  // end in the same error, which quotes the last line printed.
  const dicho = codigo === 0 ? (ultimoJson(salida) as Sembrada | null) : null;
  if (!dicho) throw new Error(`no se pudo sembrar (${salida.trim().split('\n').at(-1)})`);
  const { trabajo, mas, lista, correo } = dicho;
  const registro = await readFile(join(trabajo, '_control/pendientes.json'), 'utf8');
  const pendientes = pendientesDelEjercicio(JSON.parse(registro), '2026', new Map(), null)!;
  // Copies the whole set and narrows just its open ones to those set apart under that id; the
  // other fields are shared between both copies.
  const con = (id: string) => ({
    ...pendientes,
    abiertas: pendientes.abiertas.filter(uno => uno.apartado === id),
  });
  return {
    trabajo,
    mas,
    pedidoAlCliente: paraVer({ correo, solicitudes: lista })!,
    pendientes: con('D1'),
    loDiceQuienLoAbrio: con('D2'),
  };
}

let sembrada: ReturnType<typeof sembrar> | null = null;

/** Se siembra una vez para todas las escenas; si no se pudo, la siguiente lo intenta otra vez. */
export function elPortero(app: Pick<Fotografiada, 'programa'>): ReturnType<typeof sembrar> {
  // Keeps the promise, not its result, so scenes that ask at the same time wait for one run. The
  // `app` of later calls goes unused while it is kept. The error is thrown again after clearing,
  // so whoever was waiting still sees it.
  sembrada ??= sembrar(app).catch(error => {
    sembrada = null;
    throw error;
  });
  return sembrada;
}
