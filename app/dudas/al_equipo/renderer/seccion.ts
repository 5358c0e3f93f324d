// «Lo que se le pide al equipo»: un mensaje para quienes llevan la auditoría, que copia y manda la persona.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { DeAlguien } from '../../../cimientos/panel/comun/pedidos.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { auxiliarEnEquipo, sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { fechaCorta, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { loDice } from '../../../cimientos/texto/comun/palabras.ts';
import { copiarCarta, ponerCarta } from '../../cliente/renderer/carta.ts';
import { pintarRespuesta } from '../../respuestas/renderer/caja.ts';
import type { EnUnArchivo, Lleva, MensajeAlEquipo } from '../comun/panel.ts';

const LO_MANDAS = 'Listo para copiar en un mensaje a tu equipo: Varemo nunca lo envía.';
const SIN_EQUIPO =
  'Lo que falta en la carpeta del equipo. Súbelo tú o, si alguien te ayuda, mándale este mensaje: Varemo nunca lo envía.';
const SOLO_VE =
  'Lo manda el encargado de la auditoría: aquí lo ves para saber qué se le pide al equipo.';

function bloqueDe({ archivo, carpeta, cosas }: EnUnArchivo): HTMLElement {
  const lista = con(nodo('ul', 'tal-cual'), ...cosas.map(una => nodo('li', '', una)));
  verMas(lista, `equipo-detalle-${carpeta}/${archivo}`);
  return con(
    nodo('div', 'fila-lista'),
    nodo('span', 'nombre-papel tal-cual', archivo),
    carpeta && con(nodo('p', 'nota-papel'), 'En la carpeta ', talCual(citado(carpeta))),
    lista,
  );
}

function pintarDetalle({ detalle = [] }: MensajeAlEquipo): void {
  ponerOculto($('#pedir-equipo-detalle')!, detalle.length === 0);
  const partes = detalle.flatMap(({ titulo, archivos }, i) => {
    const lista = con(nodo('div', 'filas'), ...archivos.map(bloqueDe));
    verMas(lista, `equipo-detalle-${i}`);
    return [nodo('p', 'nota', titulo), lista];
  });
  $('#pedir-equipo-detalle-cuerpo')!.replaceChildren(...partes);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['pedirEquipo', 'respuestas', 'equipo', 'correcciones', 'fechas'],
    pintar({ pedirEquipo, respuestas }) {
      // Con el legajo cerrado ya no se le pide nada a nadie.
      const mensaje = yaCerrada() ? null : pedirEquipo;
      const n = mensaje?.cosas.length ?? 0;
      const soloVe = auxiliarEnEquipo();
      const tono = mensaje?.mandado ? 'ok' : soloVe ? '' : 'azul';
      ponerCuenta($('#cuenta-pedir-equipo'), n, n === 0 ? '' : tono);
      const hay = n > 0 || Boolean(respuestas?.equipo.abierta);
      pintarSeccion('#lista-pedir-equipo', hay, () => {
        pintarRespuesta('equipo');
        ponerOculto($('#pedir-equipo-mensaje-caja')!, n === 0);
        if (!mensaje || n === 0) return;
        const { deOtra, mandado, texto } = mensaje;
        const loMandas = deOtra
          ? `Lo armó ${deOtra.compuDe}, con lo que revisó de la carpeta del equipo. Listo para copiar: Varemo nunca lo envía.`
          : sinDespacho()
            ? SIN_EQUIPO
            : LO_MANDAS;
        ponerTexto($('#pedir-equipo-nota')!, soloVe ? SOLO_VE : loMandas);
        if (ponerCarta($('#pedir-equipo-carta')!, texto, 'carta-equipo')) pintarDetalle(mensaje);
        const cuando = mandado && `Mandado el ${fechaCorta(mandado.fecha)}${loDice(mandado.quien)}`;
        $('#pedir-equipo-como-va')!.replaceChildren(
          ...(cuando ? [pastillas([{ tono: 'ok', texto: cuando }])] : []),
        );
        const yaVa = mandado !== null || deOtra !== undefined;
        ponerOculto($('#pedir-equipo-mandado')!, soloVe || yaVa);
        ponerOculto($('#pedir-equipo-copiar')!, soloVe);
        ponerTexto($('#pedir-equipo-copiar')!, mandado ? 'Copiarlo otra vez' : 'Copiar el mensaje');
      });
    },
  },
];

/**
 * De cada auditoría, lo que llevaba el que se copió y todavía no se dice que se mandó: después pudo entrar algo más, y
 * también se dice al otro día.
 */
const COPIADOS = 'varemo-al-equipo-copiados';

function copiados(): Record<string, Lleva> {
  try {
    const dichos: unknown = JSON.parse(almacen.getItem(COPIADOS) ?? '{}');
    return esRegistro(dichos) ? (dichos as Record<string, Lleva>) : {};
  } catch {
    return {};
  }
}

function anotarCopiado(en: string, lleva: Lleva | null): void {
  const { [en]: _, ...demas } = copiados();
  almacen.setItem(COPIADOS, JSON.stringify(lleva ? { ...demas, [en]: lleva } : demas));
}

const ENTRO_MAS =
  'Ya quedó anotado. Después de copiarlo entró algo más: copia el mensaje otra vez y mándalo.';

const loQueLleva = (): Lleva | null =>
  copiados()[visor!.trabajo] ?? visor!.pedirEquipo?.lleva ?? null;

/** Todo lo que pide ahora iba en el que se mandó, aunque algo ya no haga falta. */
function yaIba(ahora: Lleva | null | undefined, mandado: Lleva | null): boolean {
  const iban = new Set(mandado?.firma.split('|'));
  return !ahora || ahora.firma.split('|').every(una => iban.has(una));
}

const yaSeMando = ({ trabajo, quien, lleva }: DeAlguien & { lleva: Lleva | null }): void =>
  verYa(trabajo, 'pedirEquipo', mensaje =>
    // Si después entró algo más, ése sigue por mandar.
    yaIba(mensaje.lleva, lleva) ? { ...mensaje, mandado: { quien, fecha: hoyIso() } } : mensaje,
  );

export function iniciarAlEquipo(): void {
  $('#pedir-equipo-como-va')!.before(
    botonPlaticar(
      'Lo que se le pide al equipo',
      'El mensaje para el equipo',
      'lo que se le pide al equipo (pedir_al_equipo.py mensaje)',
    ),
  );
  $('#pedir-equipo-copiar')!.addEventListener('click', async () => {
    if (!visor?.pedirEquipo) return;
    const { deOtra, texto, lleva = null } = visor.pedirEquipo;
    const en = visor.trabajo;
    const decir = decirAqui($('#pedir-equipo-mensaje')!);
    const si = await copiarCarta(texto);
    // El que armó otra compu se anota allá.
    if (si && !deOtra) anotarCopiado(en, lleva);
    const dice = si ? 'Copiado: pégalo en el chat o el correo de tu equipo.' : 'No se pudo copiar.';
    decir(dice, { falla: !si });
  });
  conPregunta($('#pedir-equipo-mandado')!, 'pedir-equipo-mandado', () => {
    const en = { ...enEsta(), lleva: loQueLleva() };
    const decir = decirAqui($('#pedir-equipo-mensaje')!);
    return {
      cont: $('#pedir-equipo-acciones'),
      reemplaza: $('#pedir-equipo-botones'),
      q: preguntaDe('pedirEquipoMandado'),
      async alSi() {
        await alDecirQueSi(varemo.pedirEquipoMandado(en), 'anotar');
        anotarCopiado(en.trabajo, null);
        yaSeMando(en);
        // Sin decirlo parecería que no se anotó, y al picar otra vez quedaría como mandado lo que nadie pidió.
        const entroMas = !yaIba(visor?.pedirEquipo?.lleva, en.lleva);
        decir(entroMas ? ENTRO_MAS : '', { dura: entroMas });
      },
    };
  });
}
