// En las fotos nada se anota ni se guarda; la liga se revisa con las mismas reglas.
import { foto as delPanel } from '../../../cimientos/panel/principal/ejemplo.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { diaEnLetra, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import type { cliente } from '../comun/puente.ts';
import type { PedidoAlCliente, WeeklyMail } from '../comun/ver.ts';

const LIGA = /^https:\/\/([a-z0-9.-]+\.[a-z]{2,})\/\S*$/i;
const DE_MICROSOFT = /(?:^|\.)(?:1drv\.ms|onedrive\.live\.com|sharepoint\.com)$/;

/** Lo que pone cada escena. */
export const foto = {
  /** Cómo queda lo que se le pide al cliente desde que se guarda la liga. */
  conLaLiga: null as PedidoAlCliente | null,
};

/** El panel ya lo dice la siguiente vez que se pinta. */
function anotar(cambio: Partial<WeeklyMail>): { ok: true; correo?: WeeklyMail } {
  const { visor } = delPanel;
  const pedido = visor?.pedidoAlCliente;
  if (!pedido) return { ok: true };
  const correo = { ...pedido.correo, ...cambio };
  delPanel.visor = { ...visor, pedidoAlCliente: { ...pedido, correo } };
  return { ok: true, correo };
}

export const ejemplo: Respuestas<typeof cliente> = {
  correoCopiado: ({ quien, cosas }) =>
    cosas.length < (delPanel.visor?.pedidoAlCliente?.correo.ids.length ?? 0)
      ? { ok: true }
      : anotar({ copiado: { quien, cuando: new Date().toISOString() } }),
  correoMandado: ({ quien }) =>
    anotar({ mandado: { quien, dia: diaEnLetra(hoyIso()) }, sinMandar: 0 }),
  clienteEnWord: () => ({ cancelado: true }),
  solicitudesEnWord: () => ({ cancelado: true }),
  guardarLiga({ url }) {
    const { visor } = delPanel;
    if (url && visor && foto.conLaLiga)
      delPanel.visor = { ...visor, pedidoAlCliente: foto.conLaLiga };
    return { ok: true };
  },
  revisarLiga({ url }) {
    const limpia = url.trim();
    if (/^http:\/\//i.test(limpia))
      return {
        error: 'Esa liga empieza con http:// y no es segura: copia la que empieza con https://.',
      };
    const sitio = LIGA.exec(limpia)?.[1]?.toLowerCase();
    if (!sitio)
      return {
        error:
          'Eso no es una liga: copia la de tu carpeta o la de “Solicitar archivos”, que empieza con https://.',
      };
    return { ok: true, url: limpia, sitio: DE_MICROSOFT.test(sitio) ? 'OneDrive' : sitio };
  },
};
