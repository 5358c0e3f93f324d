// «Lo que decidiste a distancia»: cada decisión con cómo va, y lo que todavía se puede hacer con ella.

import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  alAbrirSeccion,
  cortarParrafos,
  ponerCuenta,
  ponerLista,
  seccionAbierta,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  noSePudo,
  preguntaConCaja,
  preguntaPorque,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { ESPERAN_A_DISTANCIA } from '../comun/clases.ts';
import type { DecisionRow } from '../comun/registros.ts';
import { filaDecision } from './fila.ts';
import { misDecisiones, refrescarDecisiones, yaNoEspera } from './mias.ts';
import { verOtraVez } from './ver_otra_vez.ts';

const SIN_NUBE = 'La nube no contesta: lo que decidas queda por mandar y sale solo cuando vuelva.';
const TU_RAZON = 'Tu razón: por qué lo decides así, a la vista del aviso y de la evidencia…';

/** Lo que se hace al decir que sí; si no se pudo, la pregunta dice por qué y lo escrito se queda. */
const conSuRazon =
  (que: 'confirmarDecision' | 'retirarDecision', id: string, siNo: string) =>
  async (razon: string) => {
    const dicho = await varemo[que]({ id, ...(razon && { razon }) }).catch(() => ({ error: siNo }));
    if ('error' in dicho) throw noSePudo(dicho.error);
    yaNoEspera(id);
  };

/** Lo que se tenía abierto se cierra y la lista ya dice cómo quedó. */
const alCerrar = () => {
  pintarDecisiones();
  void refrescarDecisiones(true);
};

function fila(una: DecisionRow): HTMLElement {
  const { id, auditoria, cuando, escribio } = una;
  const suya = filaDecision({ ...una, debajo: [auditoria, cuando].filter(Boolean).join(' · ') });
  const botones = nodo('div', 'bloque-botones');
  if (una.verOtraVez) botones.append(boton('boton-vidrio', 'Velo otra vez', () => verOtraVez(una)));
  if (una.confirmar)
    botones.append(
      boton('boton-acento', 'Confirmar', () => {
        preguntaConCaja(
          suya,
          llaveDe('decision', id, 'confirmar'),
          {
            pregunta: '¿Confirmar esta decisión?',
            texto: 'Sale hacia la compu que la lleva, con tu nombre y tu razón.',
            campo: TU_RAZON,
            alto: 2,
            largo: 1500,
            boton: 'Confirmarla',
            falta: () => null,
          },
          conSuRazon('confirmarDecision', id, 'No se pudo confirmar; intenta otra vez.'),
          { reemplaza: botones, alCerrar },
        );
      }),
    );
  if (una.retirar)
    botones.append(
      boton('boton-texto peligro', 'Retirar', () => {
        preguntaPorque(
          suya,
          llaveDe('decision', id, 'retirar'),
          'retirar',
          conSuRazon('retirarDecision', id, 'No se pudo retirar; intenta otra vez.'),
          { reemplaza: botones, alCerrar },
        );
      }),
    );
  return con(
    suya,
    escribio && con(nodo('p', 'nota-papel'), 'Escribiste: ', talCual(citado(escribio))),
    botones.childElementCount > 0 && botones,
  );
}

/** Con una pregunta abierta, nada se mueve: lo que la persona escribe se queda donde está. */
const contestando = () => $('#decisiones-filas .pregunta-quita') !== null;

export function pintarDecisiones(): void {
  if (contestando()) return;
  const { filas = [], pastillas: cuentas = [], sinRed = false } = misDecisiones ?? {};
  const seccion = $('#despacho-decisiones')!;
  ponerOculto(seccion, filas.length === 0);
  const espera = filas.some(({ estado }) => ESPERAN_A_DISTANCIA.includes(estado));
  const enRojo = filas.some(({ tono }) => tono === 'rojo');
  ponerCuenta($('#cuenta-decisiones'), filas.length, enRojo ? 'rojo' : espera ? 'warn' : 'ok');
  const pintar = () => {
    $('#decisiones-pastillas')!.replaceChildren(pastillas(cuentas));
    ponerTexto($('#decisiones-nota')!, sinRed ? SIN_NUBE : '');
    ponerOculto($('#decisiones-nota')!, !sinRed);
    ponerLista($('#decisiones-filas')!, filas, { clave: ({ id }) => id, fila }, 'decisiones');
  };
  alAbrirSeccion(seccion, pintar);
  if (filas.length === 0 || !seccionAbierta(seccion)) return;
  pintar();
  cortarParrafos($('#cuerpo-decisiones')!);
}
