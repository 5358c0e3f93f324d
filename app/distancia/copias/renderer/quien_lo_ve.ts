// Quién ve «Del despacho» en la barra lateral, y cómo se llama para cada quien: lo dice su cuenta.
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { alEntrarEn, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { enDespacho } from '../../../cimientos/panel/renderer/copia.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { hayAuditorias, veLasCopias } from '../../../compu/entrada/renderer/seguir.ts';
import { leerGuia } from '../../../compu/guia/renderer/estado.ts';
import { alLeerCuenta, leerRenglon } from '../../../despacho/cuenta/renderer/hoja.ts';
import { TODAS_LAS_AUDITORIAS, TUS_AUDITORIAS } from '../comun/tabla.ts';
import { abrirDespacho, salirDelDespacho } from './abrir.ts';
import { pintarSiEstaPrendida } from './pintar.ts';
import { ponerTituloDespacho } from './titulo.ts';

const CADA = 10 * 60_000;

const YA_NO_LAS_VE =
  'Ya no ves las auditorías de otras compus: ya no te toca ninguna, o concluiste la que inspeccionabas. Si es un error, díselo al titular.';

/** Le pueden dar o quitar un papel en el despacho mientras la aplicación está abierta. */
export async function revisarDelDespacho(): Promise<void> {
  await leerRenglon();
  if (vistaActual !== 'guia') await leerGuia();
}

const enElPanel = () => vistaActual === 'asistente' && !enDespacho;

const lasVeia = () =>
  varemo.entrada().then(
    ({ veCopias }) => veCopias === true,
    () => false,
  );

/**
 * Quien no lleva auditorías en esta compu y ve las de otras entra directo a ellas. Con lo último que se supo alcanza:
 * mientras contesta la nube leería que todavía no hay ninguna, y si ya no las ve, su cuenta lo regresa.
 */
export async function entrarSiSoloHayCopias(): Promise<void> {
  if (!enElPanel() || (await hayAuditorias())) return;
  if (!(await lasVeia()) && !(await veLasCopias())) return;
  if (enElPanel()) await abrirDespacho({ forzar: true });
}

export function iniciarQuienLoVe(): void {
  let queEra: string | undefined;
  let seLeyo = false;
  // Su cuenta puede tardar: mientras, vale lo último que se supo.
  const recordado = varemo.entrada().then(({ veCopias }) => {
    if (veCopias && !seLeyo) ponerOculto($('#del-despacho-lateral')!, false);
  });
  recordado.catch(() => {});
  alLeerCuenta(({ error, sinNube, sinAcceso, veTodas, veVistas, copia }) => {
    const entrada = $('#del-despacho-lateral')!;
    // Entró a un despacho, o salió de él: los pasos que le tocan ya son otros.
    const queEs = error && !sinAcceso ? queEra : JSON.stringify([sinNube, sinAcceso, veVistas]);
    if (queEra !== undefined && queEs !== queEra && vistaActual !== 'guia') void leerGuia();
    queEra = queEs;
    // Se acaba de conectar a su despacho.
    if ((entrada.hidden || !seLeyo) && veVistas) void entrarSiSoloHayCopias().catch(() => {});
    seLeyo = true;
    if (!entrada.hidden && !veVistas) {
      const lasMiraba = enDespacho;
      salirDelDespacho();
      // De quien perdió el acceso lo dice el panel, con lo que sigue.
      if (lasMiraba && veVistas === false && !sinAcceso) paraDecirDespues()(YA_NO_LAS_VE);
    }
    ponerOculto(entrada, veVistas !== true);
    if (veVistas && !error)
      ponerTituloDespacho(veTodas === false ? TUS_AUDITORIAS : TODAS_LAS_AUDITORIAS);
    if (copia?.existe) pintarSiEstaPrendida(copia.prendida);
  });
  alEntrarEn('asistente', async () => {
    if (await lasVeia()) await entrarSiSoloHayCopias().catch(() => {});
  });
  setInterval(revisarDelDespacho, CADA);
}
