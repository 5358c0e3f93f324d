// Lo que acompaña a todo lo que la persona anota: en cuál auditoría lo hizo y con qué nombre.
import { almacen } from '../../piezas/renderer/almacen.ts';
import { noSePudo } from '../../piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../puente/comun/tabla.ts';
import { plano } from '../../texto/comun/orden.ts';
import { soloVer } from './copia.ts';
import { visor } from './visor.ts';

/** El nombre que ya escribió en esta compu; vacío si todavía no lo dice. */
export const miNombre = (): string => almacen.getItem('varemo-quien')?.trim() ?? '';

/** También el de su cuenta, que es con el que queda lo que decide: se le pudo corregir después. */
const misNombres = (): string[] =>
  [miNombre(), visor?.correcciones?.yo?.nombre ?? ''].filter(Boolean);

/** Lo hizo la persona de esta compu, o todavía no dice cómo se llama. Lo de antes puede no decir de quién es. */
export const soyYo = (quien: string | null | undefined): boolean =>
  Boolean(quien) && (!miNombre() || misNombres().some(uno => plano(uno) === plano(quien)));

/** En una frase que dice a quién le toca algo, quien la lee se reconoce: «Lo aprueba Ana Solís (tú)». */
export function conmigo(frase: string): string {
  // Al corregirlo se le pudo agregar un apellido: el más largo es el entero.
  const [yo] = misNombres()
    .filter(uno => frase.includes(uno))
    .sort((a, b) => b.length - a.length);
  if (!yo) return frase;
  const empieza = frase.indexOf(yo);
  const acaba = empieza + yo.length;
  const sigue = frase.slice(acaba);
  // «Ana Solís Pérez» es otra persona, y «Rosa Ana Solís» también.
  const esOtra =
    /^ ?\p{Lu}|^\p{L}/u.test(sigue) || /\p{Lu}\p{L}* $|\p{L}$/u.test(frase.slice(0, empieza));
  return esOtra ? frase : `${frase.slice(0, acaba)} (tú)${sigue}`;
}

/** Sin auditoría abierta: el proceso principal contesta que primero se elija una. */
const NINGUNA = '' as Trabajo;

/**
 * La que la persona está viendo. Se toma al picar, antes de preguntar o esperar nada: después ya puede ser
 * la de otro cliente.
 */
export const laQueSeVe = (): Trabajo => visor?.trabajo ?? NINGUNA;

/** En cuál y con qué nombre; también se toma al picar. */
export const enEsta = () => ({ trabajo: laQueSeVe(), quien: miNombre() });

/** Lo que se hace al decir que sí a una pregunta: si no se pudo, ahí mismo dice por qué. `que` es lo que se hacía. */
export async function alDecirQueSi<T extends object>(
  respuesta: Promise<T | { error: string }>,
  que: 'guardar' | 'anotar' | 'quitar' = 'guardar',
): Promise<T> {
  const dicho = await respuesta.catch(() => ({ error: `No se pudo ${que}; intenta otra vez.` }));
  if ('error' in dicho) throw noSePudo(String(dicho.error));
  return dicho as T;
}

/** La copia que se ve, para decir de cuál es lo que se decide en ella; null si se ve una de esta compu. */
export const enEstaCopia = () =>
  soloVer && {
    empresa: soloVer.empresa,
    compu: soloVer.compu,
    ejercicio: String(visor?.ejercicio ?? ''),
  };
