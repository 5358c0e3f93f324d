// La caja en que una persona decide algo de un riesgo: se abre en su renglón, con su texto y su nombre. Mientras escribe, su
// renglón no se hace otra vez; si cambia la auditoría que se ve, se cierra con ella.
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { alDecirQueSi } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { recordarLoEscrito } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { PanelDePregunta } from '../../../cimientos/piezas/renderer/pregunta/panel.ts';
import { preguntaConCampo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { type EnCual, enCual, llaveDeLoEscrito, yaSeHizo } from '../../piezas/renderer/caja.ts';

export interface Decision extends ActionQuestion {
  /** Con qué se reconoce la caja. */
  clase: string;
  /** Lo que se escribe; sin él, sólo se confirma. */
  caja?: {
    lugar: string;
    nombre: string;
    alto: number;
    largo: number;
    minimo: number;
    falta: string;
    /** Lo que ya trae escrito. */
    escrito?: string;
  };
  faltaNombre: string;
  mandar: (escrito: string, en: EnCual) => Promise<{ ok: true } | { error: string }>;
  /** Lo que se dice al quedar. */
  listo: string;
}

function campoNombre(recordado: string): HTMLInputElement {
  const campo = nodo('input', 'campo');
  Object.assign(campo, { type: 'text', placeholder: 'Tu nombre', ariaLabel: 'Tu nombre' });
  Object.assign(campo, { maxLength: 120, autocomplete: 'name', hidden: Boolean(recordado) });
  campo.value = recordado;
  return campo;
}

export function decidirEn(
  textos: HTMLElement,
  botones: HTMLElement,
  { clase, caja: como, faltaNombre, mandar, listo, ...q }: Decision,
): PanelDePregunta | null {
  const en = enCual();
  const decir = decirAqui($('#riesgos-mensaje')!);
  const quien = campoNombre(en.quien);
  const caja = como && nodo('textarea', 'campo porque-campo');
  if (caja) {
    Object.assign(caja, { rows: como.alto, placeholder: como.lugar, ariaLabel: como.nombre });
    caja.maxLength = como.largo;
    caja.value = como.escrito ?? '';
  }
  const escrito = () => (caja?.value ?? '').replace(/\s+/g, ' ').trim();
  function falta(): string | null {
    if (como && escrito().length < como.minimo) {
      caja!.focus();
      return como.falta;
    }
    if (quien.value.trim()) return null;
    quien.hidden = false;
    quien.focus();
    return faltaNombre;
  }
  async function alSi(): Promise<void> {
    const nombre = quien.value.trim();
    almacen.setItem('varemo-quien', nombre);
    await alDecirQueSi(mandar(escrito(), { ...en, quien: nombre }));
    olvidar?.();
    if (panel) yaSeHizo(botones, panel);
    decir(listo);
  }
  const elemento = con(nodo('div', 'semaforo-campos'), caja, quien);
  const panel = preguntaConCampo(textos, q, { elemento, falta }, alSi, {
    reemplaza: botones,
  });
  if (!panel) return null;
  panel.classList.add(clase);
  const olvidar =
    como && recordarLoEscrito(panel, llaveDeLoEscrito(como.nombre, como.escrito ?? ''));
  (caja ?? panel.querySelector<HTMLElement>('.boton-acento'))?.focus();
  return panel;
}
