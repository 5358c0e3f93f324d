// Los papeles de una auditoría que llevan varias compus, en una sola lista: cada uno como va en la que lo tiene.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { type Avance, llavePapel, valeMas } from '../../../cimientos/panel/comun/avance.ts';
import { quienLleva } from '../../copias/comun/nombres.ts';
import type { PapelDeCopia } from './registros.ts';

export interface PapelesDeCompu {
  compu: string;
  quien: string;
  papeles: readonly PapelDeCopia[];
}

/** Los de las compus cuya copia no está, como lo supo la que se ve: sin eso saldrían por hacer, y se pedirían otra vez. */
export const sinSuCopia = (enOtras: unknown, estan: readonly string[]): PapelesDeCompu[] =>
  registros(enOtras).flatMap(uno => {
    const { compu, estado, nombre, persona, rubro, sin_acceso } = uno;
    if (typeof compu !== 'string' || sin_acceso || estan.some(una => una.startsWith(compu)))
      return [];
    const papel = { rubro: String(rubro), nombre: String(nombre), estado } as PapelDeCopia;
    const quien = quienLleva({ persona: typeof persona === 'string' ? persona : null });
    return [{ compu, quien, papeles: [papel] }];
  });

const llaveDe = ({ rubro, nombre }: PapelDeCopia) => llavePapel(rubro, nombre);
/** Ahí no se ha empezado, o lo hace otra compu. */
const sinEmpezar = ({ estado, de_otra }: PapelDeCopia) =>
  estado === 'pendiente' || Boolean(de_otra);
/** Tampoco se pidió de lejos: pedido en una, no se pide también en otra. */
const sinPedir = (papel: PapelDeCopia) =>
  sinEmpezar(papel) && (Boolean(papel.de_otra) || !papel.pedido_distancia);
/** El que ya se empezó; entre iguales, el que vale. */
const gana = (uno: PapelDeCopia, otro: PapelDeCopia) =>
  sinEmpezar(uno) === sinEmpezar(otro) ? valeMas(uno, otro) : sinEmpezar(otro);

/** La copia abierta va primero, y su lista da el orden. */
export function papelesJuntos([abierta, ...otras]: readonly PapelesDeCompu[]): PapelDeCopia[] {
  if (!abierta) return [];
  if (otras.length === 0) return [...abierta.papeles];
  const enOtra = new Map<string, PapelDeCopia>();
  for (const { compu, quien, papeles } of otras)
    for (const papel of papeles) {
      if (!papel.nombre || sinPedir(papel)) continue;
      const ya = enOtra.get(llaveDe(papel));
      if (!ya || gana(papel, ya))
        enOtra.set(llaveDe(papel), { ...papel, enCompu: { compu, quien, otra: true } });
    }
  const { compu, quien } = abierta;
  const suyos = abierta.papeles.map(papel => {
    const otro = enOtra.get(llaveDe(papel));
    enOtra.delete(llaveDe(papel));
    // Uno que se pasó a otra compu sigue aquí como quedó: vale el de allá.
    if (otro && (sinPedir(papel) || gana(otro, papel))) return otro;
    return sinPedir(papel) ? papel : { ...papel, enCompu: { compu, quien, otra: false } };
  });
  return [...suyos, ...enOtra.values()];
}

/** El que ya salió del alcance sigue en la copia de una compu apagada, que no lo sabe. `avance`: el de la más nueva. */
export function sinLosQueSalieron(
  papeles: readonly PapelDeCopia[],
  avance: Avance | null,
): PapelDeCopia[] {
  const fuera = esRegistro(avance?.fuera) ? Object.values(avance.fuera).filter(esRegistro) : [];
  const salieron = new Set(fuera.map(uno => llavePapel(String(uno.rubro), String(uno.nombre))));
  // El que volvió a entrar sigue dicho ahí.
  for (const papel of avance?.papeles ?? []) salieron.delete(llaveDe(papel));
  return papeles.filter(papel => !salieron.has(llaveDe(papel)));
}

/** A cuál compu va lo que se decida de ese papel; null si en ninguna se ha empezado ni pedido. */
export const compuDelPapel = (
  copias: readonly PapelesDeCompu[],
  rubro: unknown,
  nombre: string,
): string | null =>
  papelesJuntos(copias).find(papel => llaveDe(papel) === llavePapel(rubro, nombre))?.enCompu
    ?.compu ?? null;
