// «Quién lleva cada auditoría», en la hoja de la cuenta.
import { ponerTexto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Cuenta } from '../../cuenta/comun/vista.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import { alCambiarLaGente } from '../../gente/renderer/cambios.ts';
import type { AuditoriaConEncargado, VistaDeEncargados } from '../comun/vista.ts';
import { segmentoEncargado } from './elegir.ts';

const QUE_ES =
  'Su encargado la ve en sus auditorías, esté o no en su compu, y la atiende desde ahí.';
const COMO = [
  'Un encargado supervisa auditorías que hacen los auxiliares en sus compus. Con esto las ve todas en “Tus auditorías”, con lo que le espera de cada una, y las atiende desde ahí: contesta pendientes y preguntas, revisa y aprueba papeles y pide lo que haga falta. Lo aplica la compu que la hace; si está apagada, al prenderse.',
  'Cada auditoría tiene un encargado a la vez. También lo eliges por persona, con “Elegir cuáles” en su renglón de “Personas del despacho”. El titular lo pone en todas; los socios y quienes administran la cuenta, en las que firman o son de su equipo. La nube lo guarda sin datos del cliente.',
];
/** A un socio que no administra la cuenta no le salen las personas. */
const LO_DA_QUIEN_ADMINISTRA =
  'Para elegir quién lleva cada auditoría, pídele a quien administra la cuenta del despacho que le dé a alguien el papel de encargado.';
/**
 * Has the same shape as a vista with an error, so a call that breaks and a reading that fails are
 * painted alike.
 */
const NO_SE_LEYO = { error: 'No se pudo leer quién lleva cada auditoría.' };
const SIN_AUDITORIAS =
  'Todavía no hay auditorías en tu despacho: en cuanto una compu dé de alta la primera, le pones su encargado aquí.';

function filaDe(
  una: AuditoriaConEncargado,
  vista: VistaDeEncargados,
  alGuardar: (dice: string) => unknown,
): HTMLElement {
  const { nombre, linea } = una;
  // Without people there is nothing to choose, so neither the rail nor the line on who can change
  // it comes out.
  const hayQuien = vista.personas.length > 0;
  // Both are needed: the first is the account's permission in general, the second is the one for
  // this audit.
  const leToca = vista.cambia && una.cambia;
  const fila = nodo('div', 'fila-lista');
  return con(
    fila,
    renglonTitulo(
      nodo('strong', 'nombre-papel tal-cual', nombre),
      pastillas([
        { texto: linea.texto, tono: linea.tono ?? '' },
        ...(una.sinCompu ? [{ texto: 'Sin compu', tono: 'warn' as const }] : []),
      ]),
    ),
    una.sinCompu && nodo('p', 'detalle', una.sinCompu),
    hayQuien && leToca && segmentoEncargado(una, vista, fila, alGuardar),
    hayQuien && !leToca && una.laCambia && nodo('p', 'detalle', `${una.laCambia}.`),
  );
}

export function bloqueQuienLleva({ administra }: Pick<Cuenta, 'administra'>): Parte {
  const lista = nodo('div', 'filas');
  const avisos = nodo('div', 'encargado-avisos');
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  // These nodes last as long as the part does: when a notice takes their place, pintar puts these
  // same ones back instead of making others.
  const adentro = [nodo('p', 'nota', QUE_ES), comoFunciona(COMO), avisos, lista, mensaje];
  const parte = parteHoja('Quién lleva cada auditoría', 'encargado', ...adentro);
  // The first answer reveals it. With no cloud connected, `encargados` gives null and it stays
  // hidden.
  parte.hidden = true;

  /** Lo que se acaba de guardar se queda dicho; con otro cambio ya puede no ser verdad. */
  let recien = false;
  // `recien` lasts for one painting: saving sets off a repaint, which keeps the sentence and
  // lowers the flag; the next one, set off by another change, erases it.
  const alGuardar = (dice: string) => {
    recien = true;
    ponerTexto(mensaje, dice);
  };

  let ultima = 0;
  async function pintar(): Promise<void> {
    // Each call takes a number, and after the wait only the latest goes on: if reading 1 ends once
    // 2 has begun, 1 is discarded.
    const esta = ++ultima;
    const vista = await varemo.encargados().catch(() => NO_SE_LEYO);
    // Una lectura vieja que acaba después no regresa lo de antes.
    if (!vista || esta !== ultima) return;
    parte.hidden = false;
    if (!recien) ponerTexto(mensaje, '');
    recien = false;
    if ('error' in vista) leerAlHaberRed(parte, pintar);
    if (!('auditorias' in vista)) {
      // Neither an error nor a bare note has audits to sum up, so the summary left by the previous
      // painting is emptied.
      resumenDeParte(parte, []);
      return ponerParte(parte, nodo('p', 'nota', 'error' in vista ? vista.error : vista.nota));
    }
    if (!parte.contains(lista)) ponerParte(parte, ...adentro);
    const { auditorias, nota, personas, resumen, sinEncargado } = vista;
    resumenDeParte(parte, [{ texto: resumen, tono: sinEncargado > 0 ? 'warn' : '' }]);
    // The note from vista says to give someone the papel; whoever can't do that gets the sentence
    // that sends them to the administrator instead.
    const falta = nota && !administra ? LO_DA_QUIEN_ADMINISTRA : nota;
    const dice = [falta, auditorias.length === 0 && SIN_AUDITORIAS];
    avisos.replaceChildren();
    con(avisos, ...dice.map(texto => texto && nodo('p', 'nota', texto)));
    // `con` carries what filaDe uses besides the audit itself. Someone gaining the papel changes
    // no audit, yet the rails need the new name.
    ponerLista(
      lista,
      auditorias,
      {
        clave: una => una.huella,
        fila: una => filaDe(una, vista, alGuardar),
        con: [personas, vista.cambia],
      },
      'quien-lleva',
    );
  }

  alCambiarLaGente(parte, pintar);
  // Not awaited: the part is returned while still hidden and fills in when the answer arrives.
  void pintar();
  return parte;
}
