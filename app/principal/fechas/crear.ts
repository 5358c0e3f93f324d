// Las fechas de la auditoría abierta y lo que se le pide a su cliente: las contesta el mismo programa, que
// corre cuando cambia algo de lo que mira y cada día.
import { paraVer as delCliente } from '../../comun/cliente/ver.ts';
import type { fechas } from '../../comun/fechas/puente.ts';
import { paraVer } from '../../comun/fechas/ver.ts';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import type { Avance } from '../../comun/panel/avance.ts';
import type { VisorRecord } from '../../comun/panel/registro.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { hoyIso } from '../../comun/texto/fecha.ts';
import type { Base } from '../base.ts';
import { cambioDe, deMemoria, desde, type Fuente, respuestaDe } from '../panel/fuentes.ts';
import { preguntar } from '../programas/preguntar.ts';
import type { Guardar } from './guardar.ts';

type Piezas = Pick<Base, 'anotar' | 'programa'> & {
  avance: Fuente<Avance | null>;
  alAcabar: () => void;
};

export function clavesDeLasFechas({ anotar, avance, programa, alAcabar }: Piezas) {
  const dicho = respuestaDe<Record<string, unknown>>({
    cuando: [
      // Del avance, sólo esto: mientras se hacen papeles cambia a cada rato.
      desde([avance], suyo => JSON.stringify([suyo?.visitas, suyo?.fechas])),
      ...['solicitudes.json', 'pendientes.json', 'pedir_al_equipo.json', 'alta.json'].map(cambioDe),
      deMemoria(() => hoyIso()),
    ],
    correr: trabajo => preguntar(programa, ['calendario.py', 'visor', '--json'], trabajo),
    alAcabar,
    anotar,
  });
  return {
    fechas: desde([dicho], suyo => paraVer(suyo)),
    pedidoAlCliente: desde([dicho], suyo => delCliente(suyo)),
  };
}

export const crearFechas = (
  guardar: Guardar,
  visor: () => Promise<VisorRecord | null>,
): Respuestas<typeof fechas> => ({
  async calendarioIcs(pedido) {
    const { ejercicio, empresa } = (await visor()) ?? {};
    const hecho = await guardar(pedido, {
      titulo: 'Guardar para tu calendario',
      nombre: `Auditoría ${ejercicio ?? ''} de ${empresa ?? 'la empresa'}.ics`,
      programa: 'calendario.py',
      args: ruta => ['ics', '--salida', ruta],
    });
    if (!('ok' in hecho)) return hecho;
    const { eventos } = esRegistro(hecho.dicho) ? hecho.dicho : {};
    return { ok: true, ruta: hecho.ruta, eventos: typeof eventos === 'number' ? eventos : null };
  },
});
