// Leer lo que contestó un cliente, a la manera del suplente: a cada cosa pedida le pone la frase que más
// se le parece, y deja que la persona decida. No abre ningún archivo.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { AUDITORIA } from './ambiente.ts';
import { anotar, type Paso } from './paso.ts';

interface Respuesta {
  id: string;
  texto: string;
  puntos: { id: string; pide: string }[];
}

const leer = (id: string): Respuesta | undefined =>
  JSON.parse(readFileSync(join(AUDITORIA, '_control', 'respuestas.json'), 'utf8')).respuestas.find(
    (una: Respuesta) => una.id === id,
  );

/** `raices` distingue las palabras de un texto. */
export function marcarRespuesta(
  id: string,
  raices: (texto: string) => readonly string[],
): readonly Paso[] {
  const respuesta = leer(id);
  if (!respuesta) return [{ dice: 'No encontré esa respuesta.' }];
  const frases = respuesta.texto.match(/[^.!?\n]+[.!?]?/g)?.map(frase => frase.trim()) ?? [];
  const marcas = respuesta.puntos.flatMap(({ id: punto, pide }) => {
    const suyas = new Set(raices(pide));
    const parecido = (frase: string) => new Set(raices(frase).filter(r => suyas.has(r))).size;
    const dice = frases.sort((a, b) => parecido(b) - parecido(a))[0];
    return dice && parecido(dice) > 1 ? [{ punto, estado: 'falta', dice }] : [];
  });
  const entrada = {
    resumen: 'La leyó el asistente suplente: sólo juntó frases que se parecen.',
    marcas,
  };
  return [
    {
      ...anotar('respuestas', 'proponer', { opciones: { id }, entrada }),
      nota: 'La comparo con lo que se pidió.',
    },
    { dice: `Ya la marqué: hablan de ${marcas.length}. Revísala y confírmala.` },
  ];
}
