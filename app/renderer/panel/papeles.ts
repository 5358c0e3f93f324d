// El renglón de un papel en su rubro: cómo va y lo único que ahora se puede hacer con él.
import type { Papel, Rubro } from '../../comun/panel/avance.ts';
import { ESTADOS, type Tono } from '../../comun/panel/estados.ts';
import { botonPedir } from '../chat/pedidos/pedir.ts';
import { renglonTitulo } from '../piezas/comunes.ts';
import { boton, con, nodo } from '../piezas/nodo.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';
import { irASeccion } from './ir.ts';

const TONOS: Readonly<Record<string, Tono>> = {
  espera: 'warn',
  por_instruir: 'warn',
  en_fila: 'warn',
  por_corregir: 'warn',
  elaborando: 'azul',
  por_calificar: 'azul',
  calificando: 'azul',
  listo: 'ok',
  revisado: 'ok',
};

const SI_NO_LO_SABE_HACER =
  '[Lo pide la persona con “Hacer”. Si Varemo todavía no sabe hacer este papel (no tiene instructivo ni lo cubre otro), no lo improvises: déjalo en el avance como `por_instruir`, con su razón, y dile en llano que el paso que sigue es instruirlo. Si lo que le falta es información, déjalo en `espera`, con lo que falta. Así no se le vuelve a ofrecer “Hacer”.]';

/** Donde se atiende lo que no se atiende desde aquí. */
const SALIDAS: Readonly<Record<string, readonly [string, string]>> = {
  listo: ['Ver en “Para revisar”', '#lista-revisar'],
  por_corregir: ['Ver en “Para revisar”', '#lista-revisar'],
  por_instruir: ['Ver en “Por instruir”', '#lista-instruir'],
  espera: ['Ver en “Les falta”', '#lista-falta'],
};

/** Lo que se le pide al asistente de cada estado. */
function pedido({ nombre, estado }: Papel, rubro: Rubro): HTMLButtonElement | null {
  const clave = `${rubro.clave}|${nombre}|${estado}`;
  const deCalificar = `Califica el papel “${nombre}” del rubro ${rubro.clave}.`;
  const haz = `Haz el papel “${nombre}” del rubro ${rubro.clave} (${rubro.nombre}).`;
  switch (estado) {
    case 'pendiente':
      return botonPedir('Hacer', clave, {
        pedido: `${haz}\n\n${SI_NO_LO_SABE_HACER}`,
        visible: haz,
        clase: 'boton-acento',
        pregunta: 'hacerPapel',
        datos: { nombre },
      });
    case 'por_calificar':
      return botonPedir('Calificar', clave, {
        pedido: deCalificar,
        clase: 'boton-acento',
        pregunta: 'calificar',
        datos: { nombres: [nombre] },
      });
    case 'elaborando':
      return botonPedir('Detener', clave, {
        pedido: `Detén la corrida del papel “${nombre}”.`,
        pregunta: 'detener',
      });
    case 'en_fila':
      return botonPedir('Quitar de la fila', clave, {
        pedido: `Quita de la fila el papel “${nombre}”.`,
        clase: 'boton-vidrio peligro',
        pregunta: 'fila',
      });
    default:
      return null;
  }
}

export function filaDelPapel(papel: Papel, rubro: Rubro): HTMLElement {
  const { nombre, estado, nota } = papel;
  const salida = SALIDAS[estado];
  const chip = pastillas([{ texto: ESTADOS[estado] ?? estado, tono: TONOS[estado] }]);
  const accion = salida
    ? boton('boton-vidrio', salida[0], () => irASeccion(salida[1]))
    : pedido(papel, rubro);
  return con(
    nodo('div', 'papel'),
    renglonTitulo(nodo('span', 'nombre-papel', nombre), chip),
    nota && nodo('p', 'nota-papel', nota),
    accion && con(nodo('div', 'bloque-botones'), accion),
  );
}
