// «OneDrive del despacho», en la hoja de la cuenta: la aplicación de Microsoft, que se registra una vez, y la
// conexión de esta compu.

import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { botonCopiar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VistaOneDrive } from '../comun/registros.ts';
import { AL_COMPARTIR, COMO, COMPARTIR, LINEA, PASOS, pasosParaCopiar } from '../comun/textos.ts';
import { datosDeLaAplicacion } from './aplicacion.ts';
import { conCodigo, pedirCodigo } from './conectar.ts';

export const ONEDRIVE = 'OneDrive del despacho';

interface Mensaje {
  texto: string;
  error?: boolean;
}

const SIN_ESTADO = { texto: 'No se pudo revisar el OneDrive del despacho.', error: true };
const FALTA: Pill = { texto: 'Falta la aplicación', tono: 'warn' };
const SIN_ELLA =
  'Nada se detiene sin esto: los papeles terminados llevan sus fuentes sólo como texto. Lo deja listo una sola vez quien administra el Microsoft 365 del despacho; después, cada quien conecta su cuenta aquí.';
const SOLO_LECTURA =
  'Sólo lectura: Varemo pregunta la dirección de cada copia y nunca escribe en tu OneDrive.';
const REGISTRALA =
  'Regístrala una vez, sólo para leer (el permiso Files.Read.All), y escribe aquí sus dos datos: llegan solos a las demás compus del despacho. Si alguien ya te los pasó, sólo escríbelos.';

/** Lo último que se supo, para cuando no se pueda preguntar. */
let visto: VistaOneDrive | null = null;
/** Pinta la parte que está en pantalla. */
let alDia: ((mensaje?: Mensaje) => unknown) | null = null;

/** Quienes esperan a que se vea lo que hay. */
const esperan: ((parte: HTMLElement) => void)[] = [];
export const alPintarOneDrive = () => new Promise<HTMLElement>(listo => esperan.push(listo));

export const repintarOneDrive = (mensaje?: Mensaje): void => void alDia?.(mensaje);

function resumen({ aplicacion, conectado }: VistaOneDrive): Pill {
  if (!aplicacion) return FALTA;
  return conectado ? { texto: 'Conectado', tono: 'ok' } : { texto: 'Sin conectar', tono: 'warn' };
}

const lista = (pasos: readonly string[]) =>
  con(nodo('ol', 'con-numeros'), ...pasos.map(paso => nodo('li', '', paso)));

export function bloqueOneDrive(): HTMLElement {
  const parte: Parte = parteHoja(ONEDRIVE, 'liga', nodo('p', 'nota chica', 'Revisando…'));
  let cambiando = false;

  const revisar = async (mensaje?: Mensaje): Promise<void> => {
    const estado = await varemo.onedrive().catch(() => null);
    if (estado) visto = estado;
    pintar(estado ? mensaje : SIN_ESTADO);
    for (const listo of esperan.splice(0)) listo(parte);
  };

  async function alGuardar(): Promise<void> {
    cambiando = false;
    // Lo que sigue es conectarla, arriba.
    for (const uno of parte.querySelectorAll('details')) uno.open = false;
    await revisar({
      texto: 'Guardada para esta compu. Ahora conéctala con tu cuenta del despacho.',
    });
  }

  function alCancelar(): void {
    cambiando = false;
    pintar();
    // La conexión pudo acabar mientras.
    void revisar();
  }

  function deQuienAdministra(estado: VistaOneDrive): HTMLElement {
    const hay = estado.aplicacion !== null;
    const cambiar = () => {
      cambiando = true;
      pintar();
    };
    const caja = con(
      nodo('details', 'como-funciona'),
      con(
        nodo('summary'),
        'Para quien administra el Microsoft 365 del despacho ',
        pastillas([hay ? { texto: 'Lista', tono: 'ok' } : FALTA]),
      ),
      con(
        nodo('div', 'como-cuerpo'),
        nodo(
          'p',
          'nota',
          hay ? 'La aplicación de Microsoft del despacho ya está en esta compu.' : REGISTRALA,
        ),
        hay && !cambiando
          ? botonesJuntos('bloque-botones', boton('boton-texto', 'Cambiar la aplicación', cambiar))
          : datosDeLaAplicacion(cambiando ? estado : null, { alGuardar, alCancelar }),
        comoFunciona(
          [lista(PASOS), botonCopiar(pasosParaCopiar(), 'Copiar los pasos')],
          'Los pasos para registrarla',
        ),
        comoFunciona(AL_COMPARTIR, 'Lo que sale marcado al compartir'),
      ),
    );
    caja.open = cambiando;
    return caja;
  }

  function conexion(estado: VistaOneDrive): HTMLElement | null {
    const { aplicacion, conectado, codigo } = estado;
    if (!aplicacion || cambiando) return null;
    if (codigo) return conCodigo(codigo);
    // Quien entró con la cuenta que no era entra con la otra, y ésa queda en su lugar.
    const [clase, dice] = conectado
      ? (['boton-texto', 'Conectar otra cuenta'] as const)
      : (['boton-acento', 'Conectar OneDrive'] as const);
    const conectar = boton(clase, dice, async () => {
      const dado = await pedirCodigo(conectar);
      if ('error' in dado) return pintar({ texto: dado.error, error: true });
      visto = { ...estado, codigo: dado };
      pintar();
      // Ocupa más que el botón: al pie de la hoja no se vería ni el código.
      parte.querySelector('.codigo-microsoft')?.scrollIntoView({ block: 'nearest' });
    });
    return botonesJuntos('bloque-botones', conectar);
  }

  function pintar(mensaje?: Mensaje): void {
    const dice =
      mensaje && nodo('p', `mensaje-campo${mensaje.error ? ' es-error' : ''}`, mensaje.texto);
    if (dice) dice.role = 'status';
    if (!visto) {
      ponerParte(parte, dice);
      return;
    }
    const paraConectar = conexion(visto);
    resumenDeParte(parte, [resumen(visto)]);
    ponerParte(
      parte,
      nodo('p', 'nota', LINEA),
      !visto.aplicacion && nodo('p', 'nota chica', SIN_ELLA),
      visto.conectado && !cambiando && nodo('p', 'nota chica', SOLO_LECTURA),
      paraConectar,
      dice,
      deQuienAdministra(visto),
      comoFunciona([
        ...COMO,
        ...COMPARTIR.map(([rotulo, texto]) =>
          con(nodo('p', 'nota'), negritas(rotulo), ` ${texto}`),
        ),
      ]),
    );
    if (!dice) return;
    dice.scrollIntoView({ block: 'nearest' });
    // «Ahora conéctala», con su botón a la vista.
    paraConectar?.scrollIntoView({ block: 'nearest' });
  }

  // A quien cambia la aplicación no se le borra lo que escribe.
  alDia = mensaje => parte.isConnected && !cambiando && revisar(mensaje);
  void revisar();
  return parte;
}
