// «Velo otra vez»: de una decisión que no quedó, de regreso a su copia, en lo que hay que volver a decidir.

import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { abrirPendiente } from '../../../dudas/pendientes/renderer/hoja.ts';
import { irASuRenglon } from '../../../papeles/lista/renderer/en_su_lista.ts';
import { abrirDespacho, abrirVistaDe, sigueEnLaLista } from '../../copias/renderer/abrir.ts';
import { decirEnElDespacho } from '../../copias/renderer/pintar.ts';
import { porDecidirOtraVez } from '../comun/de_la_copia.ts';
import type { DecisionRow } from '../comun/registros.ts';
import { copiaALaVista, misDecisiones } from './mias.ts';

/** Se decide en el renglón de un papel que espera revisión. */
const alRevisarlo = ({ tipo }: Pick<DecisionRow, 'tipo'>) =>
  tipo === 'aprobar' || tipo === 'cambio_papel';

/** Dos rubros pueden tener uno que se llama igual. */
const llaveDe = ({ rubro, papel }: DecisionRow['objeto']) => llavePapel(rubro, String(papel));

export async function verOtraVez({
  auditoria,
  empresa,
  ejercicio,
  compu,
  objeto,
  tipo,
}: DecisionRow): Promise<void> {
  const { estado, filas } = await abrirDespacho({ forzar: true });
  const suya = filas.find(una => una.empresa === empresa && String(una.ejercicio) === ejercicio);
  // Mientras llegaba la lista o abría la copia, la persona pudo irse a otro lado: no se le trae de regreso.
  if (!sigueEnLaLista()) return;
  if (!suya && estado === 'ok')
    decirEnElDespacho(
      `La copia de “${auditoria}” ya no está: su compu dejó de mandarla, o la auditoría dejó de ser de las tuyas.`,
    );
  // La de una compu sin acceso ya no aplica nada: la sigue otra, si hay.
  const seFue = suya?.compus.find(una => una.compu === compu)?.quitada;
  if (!suya || !(await abrirVistaDe(suya, seFue ? undefined : compu))) return;
  if (alRevisarlo({ tipo }))
    irASuRenglon('#lista-revisar', { rubro: String(objeto.rubro), nombre: String(objeto.papel) });
  if (tipo === 'asi_pendiente' && !seFue) abrirPendiente(String(objeto.pendiente).toUpperCase());
}

async function verlas(): Promise<void> {
  await abrirDespacho();
  if (sigueEnLaLista()) irASeccion('#despacho-decisiones');
}

/** Si en la copia que se ve todavía espera: lo que otro ya resolvió no se vuelve a decidir. */
function sigueEsperando({ tipo, objeto, compu }: DecisionRow): boolean {
  const { avance, pendientes, visitas } = visor ?? {};
  if (tipo === 'asi_materialidad') return Boolean(pendientes?.recomendada);
  if (tipo === 'asi_periodo') return visitas?.estado === 'recomendada';
  // En una copia junta, los de otra compu no están entre éstos.
  if (tipo === 'asi_pendiente' && compu === soloVer?.compu)
    return Boolean(
      pendientes?.abiertas.some(({ id, contestada }) => id === objeto.pendiente && !contestada),
    );
  if (!alRevisarlo({ tipo })) return true;
  const suyo = llaveDe(objeto);
  return Boolean(
    avance?.papeles.some(
      ({ estado, nombre, rubro }) => estado === 'listo' && llavePapel(rubro, nombre) === suyo,
    ),
  );
}

/** Lo que no quedó de lo que la persona decidió en la copia que ve. */
export function loQueNoQuedo() {
  const copia = copiaALaVista();
  const suyas = copia
    ? porDecidirOtraVez(misDecisiones?.filas ?? [], copia).filter(sigueEsperando)
    : [];
  const [una, ...otras] = suyas;
  if (!una) return null;
  const titulos = suyas.map(({ titulo }) => titulo);
  return otras.length > 0
    ? { titulos, boton: 'Verlas', ver: verlas }
    : { titulos, boton: 'Velo otra vez', ver: () => verOtraVez(una) };
}
