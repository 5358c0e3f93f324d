// Donde se pega la invitación: en «Tu cuenta» y en los primeros pasos.

import { queCodigo } from '../../../cimientos/nube/comun/invitacion.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import type { Entrada, TraeDeOtro } from '../comun/puente.ts';

const PEGA = 'Pega aquí la invitación que te mandaron';
const SIN_CONEXION = 'No se pudo conectar: revisa tu internet y vuelve a intentarlo.';

export type YaEntro = Extract<Entrada, { ok: true }>;

function preguntaDeOtro({ despacho, deOtro }: TraeDeOtro): ActionQuestion {
  const varias = deOtro.length > 1;
  const cuales = enumerar(deOtro.map(una => `“${una}”`));
  return {
    pregunta: `¿Entrar a ${despacho} con lo que lleva esta compu?`,
    texto: `Aquí ${varias ? 'siguen' : 'sigue'} ${cuales}, de tu otro despacho. Si entras así, ${despacho} ${varias ? 'las' : 'la'} verá como ${varias ? 'suyas' : 'suya'}, con su copia.`,
    boton: 'Entrar así',
    renglones: [
      {
        etiqueta: 'Si no le toca verlo',
        texto:
          'Cancela, saca de esta compu su carpeta de trabajo, quita de la lista esa auditoría y conéctate otra vez: tu invitación sigue sirviendo.',
      },
    ],
  };
}

interface Forma {
  forma: HTMLFormElement;
  conectar: HTMLButtonElement;
  /** Lo último que pasó; cada pantalla lo pone en su lugar. */
  mensaje: HTMLElement;
}

export function formaDeInvitacion(alEntrar: (quien: YaEntro) => unknown): Forma {
  const campo = nodo('input', 'campo tal-cual');
  Object.assign(campo, { type: 'text', placeholder: PEGA, spellcheck: false, autocomplete: 'off' });
  campo.ariaLabel = 'Tu invitación';
  // La nueva toma el lugar de la que no sirvió: juntas, se mandaría otra vez la de antes.
  campo.addEventListener('paste', ({ clipboardData }) => {
    if (queCodigo(clipboardData?.getData('text'))) campo.select();
  });
  const conectar = boton('boton-acento', 'Conectar');
  conectar.type = 'submit';
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  const decir = (texto: string, esError = false) => {
    mensaje.classList.toggle('es-error', esError);
    ponerTexto(mensaje, texto);
    mensaje.scrollIntoView({ block: 'nearest' });
  };
  const forma = con(nodo('form', 'personas-forma'), campo, conectar);
  async function entrar(conTodo = false): Promise<void> {
    if (conectar.disabled) return;
    conectar.disabled = true;
    decir('Conectando…');
    const dicho = await varemo
      .conectarDespacho(campo.value, conTodo)
      .catch((): Entrada => ({ error: SIN_CONEXION }));
    conectar.disabled = false;
    if ('error' in dicho) return decir(dicho.error, true);
    if ('deOtro' in dicho) {
      decir('');
      const pregunta = preguntaEn(forma.parentElement, preguntaDeOtro(dicho), () => entrar(true));
      // Con otra invitación puede ser otro despacho: se pregunta otra vez.
      campo.addEventListener('input', () => pregunta?.cerrarPregunta?.(), { once: true });
      return;
    }
    campo.value = '';
    decir('');
    await alEntrar(dicho);
  }
  forma.addEventListener('submit', envio => {
    envio.preventDefault();
    void entrar();
  });
  return { forma, conectar, mensaje };
}
