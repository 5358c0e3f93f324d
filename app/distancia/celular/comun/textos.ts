// Lo que «Tu celular» dice siempre.
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';

export const NOTA_APAGADA =
  'Se usa con la copia para el socio prendida: sin ella no hay nada que ver en el celular.';

/** Para quien tiene uno de cuando era socio o encargado. */
export const YA_NO_EMPAREJA =
  'Con tu papel ya no se empareja otro celular. Si perdiste el que tenías o ya no lo usas, quítale el acceso.';

export const pasos = (direccion: string): string[] => [
  `En tu celular, abre ${direccion} y agrégala a tu pantalla de inicio (en el iPhone, Compartir › Agregar a inicio).`,
  'Ábrela desde tu pantalla de inicio y toca “Emparejar este celular”.',
  'Apunta la cámara a este código.',
];

/** La llave la cambia quien administra la cuenta del despacho. */
const cambiarla = (administra: boolean) =>
  administra
    ? 'cambia también la llave de las copias'
    : 'pídele a quien administra la cuenta del despacho que cambie también la llave de las copias';

export const como = (administra: boolean): string[] => [
  'El código no pasa por la nube: lleva un secreto que sólo ve tu celular, y una invitación que sirve una sola vez, por 10 minutos.',
  'Tu celular recibe sólo las llaves para ver las copias y decidir, nunca la del despacho, y las guarda sin que se puedan sacar. Se abre con el bloqueo de tu celular y se cierra solo a los 5 minutos sin usarlo.',
  `Si lo pierdes, quítale el acceso aquí (al momento) y ${cambiarla(administra)}: lo que siga ya no lo podrá leer.`,
];

/** Lo que ya salió de uno perdido se aplica igual, y sólo su dueño lo retira. */
export const seguroQuitar = (administra: boolean, mio: boolean) => ({
  pregunta: '¿Quitarle el acceso?',
  texto: `Ya no podrá ver ni decidir, desde este momento, y lo que se decidió o se contó en él y no ha salido se pierde. Lo que bajó sigue cifrado en él: si se perdió, ${cambiarla(administra)}${mio ? ', y retira lo que no hayas decidido tú en “Lo que decidiste a distancia”' : ''}.`,
  boton: 'Quitarle el acceso',
});

export const SEGURO_LLAVE = {
  pregunta: '¿Cambiar la llave de las copias?',
  texto:
    'Úsalo si se perdió un celular. Todos los celulares del despacho se tienen que emparejar otra vez y lo que esperaba aplicarse se cancela. Cada compu manda su copia con la llave nueva en su siguiente vuelta, y la nube borra la vieja.',
  boton: 'Cambiarla',
};

/** Null para quien no ve las copias del despacho, y para el auxiliar, que no empareja un celular. */
export function estado(
  vista: Cuenta | null | undefined,
): { prendida: boolean; texto: string } | null {
  if (!vista || vista.sinNube || vista.error || !vista.veVistas || vista.auxiliar) return null;
  const cuales =
    vista.veTodas === false ? 'las auditorías que firmas o te tocan' : 'todas las auditorías';
  return {
    prendida: vista.copia?.prendida === true,
    texto: `Ve ${cuales}, pide un papel en PDF y decide (aprobar, “Así” y lo ya platicado en tu compu) desde tu celular.`,
  };
}
