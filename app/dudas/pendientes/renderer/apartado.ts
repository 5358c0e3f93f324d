// Un documento que nadie usa porque le hablaba a un asistente: la persona lo abre y decide.

import { alDecirQueSi, enEsta, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { cajaDe, escribirEn } from '../../tarjetas/renderer/cajas.ts';
import type { Pendiente } from '../comun/panel.ts';
import { abrirPendiente } from './hoja.ts';

export function botonesDeApartado({ id: pendiente }: Pendiente, id: string): HTMLElement {
  const resolver = (usa: boolean, razon = '', quien = miNombre()) =>
    alDecirQueSi(varemo.resolverApartado({ ...enEsta(), quien, id, pendiente, usa, razon }));
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  const nombre = nodo('input', 'campo');
  nombre.placeholder = nombre.ariaLabel = 'Tu nombre, para anotarlo';
  const razon = nodo('textarea');

  const caja = cajaDe(razon, 'Se usa', {
    async alMandar() {
      const quien = miNombre() || nombre.value.trim();
      if (!quien) return decirEn(mensaje, 'Escribe quién lo decide.', { falla: true });
      const yaContesto = enEspera(caja.manda);
      try {
        await resolver(true, razon.value, quien);
        almacen.setItem('varemo-quien', quien);
        decirEn(mensaje, 'Anotado: ya se puede usar.');
      } catch (falla) {
        const dicha = (falla as { paraLaPersona?: string }).paraLaPersona;
        decirEn(mensaje, dicha ?? 'No se pudo anotar; intenta otra vez.', { falla: true });
      }
      yaContesto();
    },
    alCancelar() {
      ponerOculto(caja.caja, true);
      ponerOculto(botones, false);
    },
  });
  razon.after(nombre);
  const noSeUsa = conPregunta(boton('boton-acento', 'No se usa'), `apartado:${id}`, () => {
    if (miNombre())
      return { q: preguntaDe('apartadoNoSeUsa', { id: pendiente }), alSi: () => resolver(false) };
    abrirPendiente(pendiente, 'asi');
    return null;
  });
  const seUsa = boton('boton-vidrio', 'Se usa', () => {
    ponerOculto(botones, true);
    ponerOculto(nombre, miNombre() !== '');
    caja.abrir({ letrero: 'Qué viste al abrirlo, en una línea…' });
    escribirEn(caja);
  });
  const botones = con(nodo('div', 'bloque-botones'), seUsa, noSeUsa);
  return con(nodo('div'), botones, caja.caja, mensaje);
}
