// «Lo de tu semana», arriba de la tabla del despacho: lo urgente a la vista y lo demás, plegado con su cuenta.
import { enDespacho, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { conLaManoQuieta } from '../../../cimientos/panel/renderer/mano.ts';
import { botonCopiar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import type { Abrir } from '../../agenda/comun/registros.ts';
import { vecinosDeLaAgenda } from '../../agenda/renderer/abrir.ts';
import { REVISA_EL_DIA } from '../../agenda/renderer/agenda.ts';
import type { Correo, SeccionDeLaSemana, Semana, WeekSheet } from '../comun/registros.ts';
import { filaDelCorreo } from './carta.ts';
import { auditoriaUrgente, porAuditoria, seccionSemana } from './filas.ts';

const JUNTANDO = 'Juntando lo de tu semana…';
const YA_NO_ESTA = 'Esa auditoría ya no está en esta compu: la hoja';

let ultima: Semana | null = null;
/** Lo que se dijo al abrir una que ya no está: sigue ahí hasta que la persona vuelva a entrar. */
let aviso: string | null = null;
/** De las hojas que se piden, vale la última. */
let pedida = 0;

const seVe = () => enDespacho && !soloVer;

function ponerNota(selector: string, texto: string | null): void {
  ponerTexto($(selector)!, texto ?? '');
  ponerOculto($(selector)!, !texto);
}

function pintarPastillas(hoja: WeekSheet | null): void {
  const suyas = hoja?.pastillas ?? [];
  const caja = $('#semana-pastillas')!;
  ponerOculto(caja, suyas.length === 0);
  ponerFilas(caja, suyas.length > 0 ? [suyas] : [], {
    clave: () => '',
    fila: una => pastillas(una),
  });
}

function pintarUrgente(hoja: WeekSheet | null): void {
  const urgentes = porAuditoria(hoja?.urgente ?? []);
  ponerOculto($('#semana-urgente')!, urgentes.length === 0);
  const como = {
    clave: ({ clave }: (typeof urgentes)[number]) => clave,
    fila: (una: (typeof urgentes)[number]) => auditoriaUrgente(una, abrirDeLaSemana),
  };
  ponerLista($('#semana-urgente-filas')!, urgentes, como, 'semana-urgente');
}

function pintarSecciones(hoja: WeekSheet | null): void {
  const urgentes = new Set(hoja?.urgente.map(({ clave }) => clave));
  const conCorreo = hoja && !hoja.vacia ? [hoja.correo] : [];
  const renglones: (SeccionDeLaSemana | Correo)[] = [...(hoja?.secciones ?? []), ...conCorreo];
  ponerFilas($('#semana-secciones')!, renglones, {
    clave: una => ('clave' in una ? una.clave : 'correo'),
    fila: una =>
      'clave' in una ? seccionSemana(una, urgentes, abrirDeLaSemana) : filaDelCorreo(una),
    con: [...urgentes],
  });
  ponerOculto($('#semana-botones')!, conCorreo.length === 0);
}

export function pintarSemana(hoja: Semana | null): void {
  const suya = hoja?.prendida ? hoja : null;
  const nada = hoja !== null && (!suya || suya.auditorias + suya.sinBloque === 0);
  ponerOculto($('#semana')!, nada);
  if (nada) return;
  ponerNota('#semana-rango', suya && conMayuscula(suya.rango));
  ponerNota('#semana-nota', suya ? (aviso ?? suya.nota ?? suya.resumen) : JUNTANDO);
  pintarPastillas(suya);
  pintarUrgente(suya);
  pintarSecciones(suya);
}

function pintarLaUltima(): void {
  if (!seVe()) return;
  // Sin ninguna, nunca media tarjeta.
  if (ultima) pintarSemana(ultima);
  else ponerOculto($('#semana')!, true);
}

export async function refrescarSemana(forzar = false): Promise<void> {
  pintarSemana(ultima);
  pedida += 1;
  const esta = pedida;
  const hoja = await varemo.semana({ forzar }).catch(() => null);
  if (esta !== pedida) return;
  ultima = hoja ?? ultima;
  // Lo de abajo no se recorre cuando alguien ya lo va a picar.
  conLaManoQuieta(pintarLaUltima);
}

/** La persona entra a las auditorías del despacho. */
export function entrarALaSemana(forzar: boolean): Promise<void> {
  aviso = null;
  return refrescarSemana(forzar);
}

export async function abrirDeLaSemana(cual: Abrir): Promise<void> {
  if ((await vecinosDeLaAgenda.abrir?.(cual)) !== false) return;
  aviso = `${YA_NO_ESTA} se pone al día.`;
  await refrescarSemana(true);
  aviso = `${YA_NO_ESTA} ya está al día.`;
  pintarLaUltima();
}

/** La compu se quedó prendida con la hoja a la vista: el lunes no enseña la del viernes. */
export function revisarDiaDeLaSemana(ahora = new Date()): boolean {
  if (!seVe() || !ultima?.prendida || ultima.hoy === hoyIso(ahora)) return false;
  void refrescarSemana();
  return true;
}

export function iniciarSemana(): void {
  const elCorreo = () => (ultima?.prendida ? ultima.correo.cuerpo : '');
  $('#semana-botones')!.append(botonCopiar(elCorreo, 'Copiar el correo', 'boton-acento press'));
  setInterval(revisarDiaDeLaSemana, REVISA_EL_DIA);
  varemo.alCopias(() => seVe() && void refrescarSemana());
}
