// Lo que el correo pide y parece que ya llegó, para no volver a pedirlo. Sólo se comparan palabras: lo
// confirma el asistente al abrir el archivo.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { loQueFalta } from '../../../papeles/lista/comun/falta.ts';
import { type Llegada, llegada } from '../../../papeles/lista/comun/llegadas.ts';

export interface YaParece {
  /** Lo que pide el correo. */
  cosa: string;
  archivo: string;
  ruta?: string;
  de?: string;
  papeles: Papel[];
}

const VACIAS = new Set(
  'la el los las lo de del y e o a al en un una unos unas que por para con su sus se nos toda todas todo todos falta faltan'.split(
    ' ',
  ),
);

/** Sin plurales ni palabras que no distinguen nada; un número, por corto que sea, sí distingue. */
const palabras = (texto: string): Set<string> =>
  new Set(
    (plano(texto).match(/[a-z\d]+/g) ?? [])
      .filter(una => !VACIAS.has(una))
      .map(una => (una.length > 3 ? una.replace(/(?:es|s|e)$/, '') : una)),
  );

const todasEn = (unas: Set<string>, otras: Set<string>) =>
  unas.size > 0 && [...unas].every(una => otras.has(una));

export function correoYaParece(cosas: readonly string[], papeles: readonly Papel[]): YaParece[] {
  const candidatos = papeles.flatMap(papel => {
    const suya = llegada(papel);
    if (!suya || suya.ya) return [];
    const que = loQueFalta(papel.nota);
    const falta = palabras(que === 'información' ? '' : que);
    return [{ papel, suya, falta, nombre: palabras(suya.archivo.replace(/\.\w{1,5}$/, '')) }];
  });
  return cosas.flatMap(cosa => {
    const pide = palabras(cosa);
    const suyos = candidatos.filter(
      ({ falta, nombre }) => todasEn(falta, pide) || todasEn(pide, falta) || todasEn(pide, nombre),
    );
    if (suyos.length === 0) return [];
    const { archivo, ruta, de }: Llegada = suyos[0]!.suya;
    return [{ cosa, archivo, ruta, de, papeles: suyos.map(({ papel }) => papel) }];
  });
}

/** Lo que se le pide al asistente antes de mandar el correo. */
export function revisarLoDelCorreo(hallados: readonly YaParece[]) {
  const lista = hallados.map(({ cosa, archivo, ruta, de, papeles }) => {
    const cuales = papeles.map(({ nombre, rubro }) => `“${nombre}” del rubro ${rubro}`);
    return `“${cosa}”: “${archivo}”${ruta ? `, en ${ruta}` : ''}${de ? ` (carpeta del ${de})` : ''}, de ${cuales.join(', ')}`;
  });
  const n = hallados.length;
  return {
    pedido: `Un programa, que sólo ve los nombres, dice que parece que ya llegó lo que pide el correo de la semana: ${lista.join('; ')}. Antes de que salga, revisa sólo eso: baja lo nuevo y abre cada archivo. Si es lo que faltaba, anótalo con \`avance.py llego\`; márcalo con \`solicitudes.py recibido\`, para que el correo ya no lo pida; quítales la espera a sus papeles y córrelos. Si no es, anótalo con \`avance.py llego --no-es\`, con su porqué, y dime qué sigue faltando.`,
    visible: `Revisa lo que pide el correo de la semana y parece que ya llegó: ${n === 1 ? 'una cosa' : `${n} cosas`}.`,
  };
}
