// «La copia para el socio», en palabras: cómo está, quién la prende y qué pasa al hacerlo.
import { enumerarCompus } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import type { Quedo } from './puente.ts';

export const LO_DECIDE = 'Lo deciden el titular, el socio o el encargado.';
export const PRIMERA_VEZ =
  'La primera vez la prende quien administra la cuenta del despacho: que los datos de los clientes salgan de sus compus lo decide el despacho. Pídele que la prenda.';
const LA_PRENDE =
  'La prende quien administra la cuenta del despacho, y vale para todas sus compus: pídeselo.';
const LA_APAGA = 'La apaga quien administra la cuenta del despacho, y vale para todas sus compus.';

export const AVISO_COPIA = [
  'Al prenderla, cada compu del despacho manda a la nube de Varemo una copia de sus auditorías para que el socio las vea desde la suya: el avance de cada papel, quién aprobó qué y cuándo, los pendientes, lo que corrigió alguien, el calendario, las notas de revisión y la lista de papeles terminados (sin los archivos: cada papel se pide al abrirlo).',
  'La copia va cifrada con la llave del despacho, que sólo tienen sus compus: la nube la guarda sin poder leerla. Las carpetas del cliente, el legajo, las plantillas y la credencial del despacho nunca salen de la compu.',
  'Cada quien ve sólo las suyas: el encargado, las que lleva o reparte; el revisor de calidad, la que revisa; el titular y los socios, todas. Lo que el alta no dice, con un equipo, en “Quién ve qué auditoría”. Se borra sola: la de una auditoría que ninguna compu nombra en 90 días, la de un legajo cerrado a los 30, y todas al apagarla.',
  'Si el contrato de un cliente no deja que su información salga de la compu que la lleva, apágala para esa auditoría (abajo).',
] as const;

export function comoQuedo(empresa: string, { espera, manda, siguen }: Quedo): string {
  if (manda)
    return espera
      ? `${empresa} va a mandar su copia en cuanto se prenda la del despacho.`
      : `${empresa} manda su copia otra vez.`;
  if (espera)
    return `Esta compu no va a mandar la copia de ${empresa} cuando se prenda la del despacho. Si otra compu también la lleva, apágala también ahí.`;
  if (!siguen)
    return `Esta compu ya no manda la copia de ${empresa}, y se borró de la nube. Si otra compu también la lleva, apágala también ahí.`;
  if (siguen.length === 0) return `${empresa} ya no manda su copia, y se borró de la nube.`;
  const mandan = siguen.length === 1 ? 'sigue mandando' : 'siguen mandando';
  return `Esta compu ya no manda la copia de ${empresa}, y se borró de la nube. ${conMayuscula(enumerarCompus(siguen))} ${mandan} la suya: apágala también ahí.`;
}

export interface EstadoDeLaCopia {
  prendida: boolean;
  puede: boolean;
  /** Puede con cada auditoría de esta compu. */
  auditorias: boolean;
  estado: string;
  /** Por qué no puede, y a quién pedírselo. */
  nota: string | null;
  notaAuditorias: string | null;
  seguro: { pregunta: string; texto: string; boton: string };
}

/** Null con una nube que no sabe de copias. */
export function estadoCopia({ copia }: Cuenta): EstadoDeLaCopia | null {
  if (!copia?.existe) return null;
  const { prendida, puede, auditorias = puede, algunaVez } = copia;
  const quienLaCambia = prendida ? LA_APAGA : algunaVez ? LA_PRENDE : PRIMERA_VEZ;
  return {
    prendida,
    puede,
    auditorias,
    estado: prendida
      ? 'Prendida: las compus mandan su copia, cifrada.'
      : 'Apagada: ninguna compu manda su copia.',
    // Quien cambia sólo las de su compu no lee que también decide la de todas.
    nota: puede ? null : auditorias ? quienLaCambia : LO_DECIDE,
    // Lo de arriba ya lo dice.
    notaAuditorias: auditorias || !puede ? null : LO_DECIDE,
    seguro: prendida
      ? {
          pregunta: '¿Apagarla?',
          texto:
            'Se borran de la nube las copias de todas las auditorías y las compus dejan de mandarla.',
          boton: 'Apagarla',
        }
      : { pregunta: '¿Prenderla?', texto: AVISO_COPIA[0], boton: 'Prenderla' },
  };
}
