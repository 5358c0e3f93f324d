// Cambiarle algo a un papel ya hecho, a la manera del suplente: si le dicen la celda y su valor, los pone; si
// no, deja dicho lo que se pidió junto a la conclusión del papel.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { AUDITORIA } from './ambiente.ts';
import type { Paso } from './paso.ts';

interface Renglon {
  tipo: string;
  id: string;
  papel: string;
  rubro: string;
  texto: string;
  celdas: { celda: string; ahora: string; con?: string }[];
}

const HACE = 'mcp__plugin_varemo_papeles__';

/** Cada cosa que pide una mejora; la versión que arregló una persona dice celda por celda. */
export function pedirCorreccion(id: string): readonly Paso[] {
  const renglones = readFileSync(join(AUDITORIA, '_control', 'mejoras.jsonl'), 'utf8')
    .split('\n')
    .filter(Boolean)
    .map(uno => JSON.parse(uno) as Renglon)
    .filter(uno => uno.id === id);
  const de = (tipo: string) => renglones.findLast(uno => uno.tipo === tipo);
  const { papel, rubro, texto } = de('comentario')!;
  const suyas = de('comparacion')?.celdas;
  // No sabe meter ni quitar renglones.
  const celdas = suyas?.some(({ con }) => con) ? undefined : suyas;
  const corregir = celdas?.map(({ celda, ahora }) => ({
    que: `Que diga: ${ahora}`,
    ...(celda.includes('!') && { celdas: celda }),
  })) ?? [{ que: texto }];
  if (corregir.length === 0)
    return [
      { dice: `Tu versión de “${papel}” dice lo mismo que la de Varemo: no hay qué cambiar.` },
    ];
  return [
    {
      usa: `${HACE}lanzar_papel`,
      con: { papel, rubro, a_mano: true, corregir, mejoras: [id] },
      nota: 'Lo pongo en la fila para corregirlo.',
    },
    { dice: `“${papel}” ya se está corrigiendo. Regresa a “Para revisar” con lo que le cambió.` },
  ];
}

const CON_VALOR = /^\d+\) Que diga: (.*) \((.+![A-Z]+\d+)\)$/;

/** Una cifra regresa como cifra: las fórmulas la suman. */
function comoEs(ahora: string): object {
  if (ahora.startsWith('=')) return { formula: ahora };
  return { valor: ahora === '' ? null : /^-?\d+(\.\d+)?$/.test(ahora) ? Number(ahora) : ahora };
}

const cambiar = (celdas: readonly object[]): readonly Paso[] => [
  { usa: `${HACE}corregir_papel`, con: { celdas }, nota: 'Cambio sólo lo que se pidió.' },
  { dice: 'Ya le cambié lo que se pidió. Soy el asistente suplente: revísalo.' },
];

export function corregirEnSuMesa(que: string, mesa: string): readonly Paso[] {
  const pedidos = que.split('\n');
  const exactos = pedidos.flatMap(uno => {
    const [, ahora, celda] = CON_VALOR.exec(uno) ?? [];
    return celda ? [{ celda, ...comoEs(ahora!) }] : [];
  });
  if (exactos.length === pedidos.length) return cambiar(exactos);
  return [
    {
      usa: 'Glob',
      con: { path: mesa },
      luego(archivos) {
        const libro = archivos.split('\n').find(uno => uno.endsWith('.xlsx'));
        if (!libro)
          return [
            {
              usa: `${HACE}no_se_puede`,
              con: {
                falta: 'Falta un asistente que corrija documentos de Word: el suplente no sabe.',
              },
            },
          ];
        return [
          {
            usa: 'mcp__plugin_varemo_herramientas__leer_documento',
            con: { archivo: join(mesa, libro) },
            luego: dicho => cambiar([alLadoDeLaConclusion(dicho, pedidos)]),
          },
        ];
      },
    },
  ];
}

function alLadoDeLaConclusion(papel: string, pedidos: readonly string[]): object {
  const hoja = /^## (.+)$/m.exec(papel)![1]!;
  const [, fila, conclusion] = /^\d+ \| Conclusión[^\n]*\n(\d+) \| ([^|\n]*)/m.exec(papel) ?? [];
  const pedido = `Se pidió: ${pedidos.map(uno => uno.replace(/^\d+\) /, '')).join(' ')}`;
  return {
    celda: `${hoja}!A${fila ?? 4}`,
    valor: conclusion ? `${conclusion.trim()} ${pedido}` : pedido,
  };
}
