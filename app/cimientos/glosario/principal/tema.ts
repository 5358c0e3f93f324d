/*
 * Offers the glossary's answers to the rest of the application, read from the folder in
 * base.sistema.recursos.
 */
import type { Base } from '../../nucleo/principal/base.ts';
import type { Da } from '../../nucleo/principal/tema.ts';
import { crearGlosario } from './glosario.ts';

export const glosario = ({ base }: { base: Base }) => ({
  da: { respuestas: crearGlosario(base.sistema.recursos) } satisfies Da,
});
