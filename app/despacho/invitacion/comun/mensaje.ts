// El mensaje con el que se invita a alguien al despacho, listo para mandarse en privado.
import { varemo } from '../../../../package.json';
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';

/** De dónde se baja la aplicación. Como las guías, se ajusta en package.json. */
export const DESCARGAS: string = varemo.descarga;

/** Lo que dura una invitación en la nube. */
export const DIAS = 7;

interface Guia {
  /** Lo que va antes de su dirección en el mensaje. */
  renglon: string;
  /** Cómo se le nombra a quien invita. */
  nombre: string;
  direccion: string;
}

export const GUIAS: Readonly<Record<Papel | 'auxiliar', Guia>> = {
  socio: {
    renglon: 'Tu guía, como socio',
    nombre: 'la guía del socio',
    direccion: `${varemo.guias}/socio`,
  },
  encargado: {
    renglon: 'Tu guía, como encargado',
    nombre: 'la guía del encargado',
    direccion: `${varemo.guias}/encargado`,
  },
  auxiliar: {
    renglon: 'Un recorrido corto para empezar',
    nombre: 'el recorrido corto para quien empieza',
    direccion: `${varemo.guias}/empezar`,
  },
};

export const guiaDe = (rol?: Papel | null): Guia => GUIAS[rol ?? 'auxiliar'];

export interface ParaElMensaje {
  /** El nombre que escribió quien invita. */
  quien: string;
  /** La invitación completa. */
  codigo: string;
  vence: string;
  /** El papel que tiene al copiarlo. */
  rol?: Papel | null;
  /** Ya usa la aplicación, y es para otra compu suya. */
  otraCompu?: boolean;
}

export function mensaje({ quien, codigo, vence, rol, otraCompu }: ParaElMensaje): string {
  const [nombre, { renglon, direccion }] = [quien.trim(), guiaDe(rol)];
  return [
    nombre ? `Hola, ${nombre}:` : 'Hola:',
    otraCompu
      ? 'Para usar Varemo en tu otra compu, son tres pasos:'
      : 'Te invito a usar Varemo con el despacho. Son tres pasos:',
    `1. Baja Varemo para tu Mac o tu Windows: ${DESCARGAS}
2. Ábrelo y busca, en los primeros pasos, “Conecta tu despacho”.
3. Pega este código:`,
    codigo,
    `El código sirve una sola vez y vence a los ${DIAS} días, el ${fechaCorta(vence)}. Es sólo para ti: no lo reenvíes.`,
    'Si ya tienes Varemo abierto, se pega en Configuración › Tu cuenta › “Conectar con mi despacho”.',
    `${renglon}: ${direccion}`,
  ].join('\n\n');
}

/** Lo que lee quien invita junto al mensaje: qué guía lleva. */
export function notaDeLaGuia(rol?: Papel | null): string {
  const lleva = `Lleva ${guiaDe(rol).nombre}.`;
  return rol
    ? lleva
    : `${lleva} Si será socio o encargado, dale su papel en su renglón, arriba, antes de copiarlo: el mensaje cambia de guía.`;
}
