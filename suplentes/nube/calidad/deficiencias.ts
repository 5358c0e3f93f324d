// Las deficiencias del sistema de calidad, de lo que falló a la prueba de que se corrigió.
import type {
  FirmQuality,
  OrigenDeDeficiencia,
  Deficiencia as Vista,
} from '../../../app/calidad/despacho/comun/registros.ts';
import { deIso } from '../../../app/cimientos/texto/comun/fecha.ts';
import type { Despacho } from '../datos.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';
import {
  type Anotado,
  anotado,
  elDeId,
  escrito,
  exigirQueResponda,
  hoyDe,
  idNuevo,
  nombreDe,
  unoDe,
} from './comun.ts';
import { calidadDe } from './guardado.ts';

declare module './guardado.ts' {
  interface Calidad {
    deficiencias: Deficiencia[];
  }
}

type Estado = Vista['estado'];

export interface Deficiencia extends Anotado {
  id: string;
  origen: OrigenDeDeficiencia;
  inspeccion: string | null;
  texto: string;
  estado: Estado;
  causa?: Anotado & {
    texto: string;
    por_que_aqui: string;
    grave: boolean;
    generalizada: boolean;
  };
  acciones: (Anotado & { texto: string; responsable: string; para: string })[];
  pruebas: (Anotado & { texto: string; funciono: boolean })[];
}

/** De una inspección sólo nacen al concluirla. */
const ORIGENES = ['inspeccion_externa', 'queja', 'seguimiento', 'proveedor', 'red'] as const;

export const nacida = (
  pedido: Pedido,
  texto: string,
  origen: OrigenDeDeficiencia,
  inspeccion: string | null = null,
): Deficiencia => ({
  id: idNuevo('d', calidadDe(pedido.despacho).deficiencias),
  origen,
  inspeccion,
  texto,
  ...anotado(pedido),
  estado: 'sin_causa',
  acciones: [],
  pruebas: [],
});

export const verDeficiencias = (despacho: Despacho): FirmQuality['deficiencias'] => {
  const nombre = (quien: string) => nombreDe(despacho, quien) ?? '';
  return calidadDe(despacho).deficiencias.map(({ causa, acciones, pruebas, ...una }) => ({
    ...una,
    quien: nombre(una.quien),
    causa: causa ? { ...causa, quien: nombre(causa.quien) } : null,
    acciones: acciones.map(({ texto, responsable, para, fecha }) => ({
      texto,
      responsable: nombre(responsable),
      para,
      fecha,
    })),
    pruebas: pruebas.map(({ texto, funciono, fecha }) => ({ texto, funciono, fecha })),
  }));
};

export function anotarDeficiencia(pedido: Pedido): void {
  exigirQueResponda(pedido, 'llevar_el_seguimiento');
  const { cuerpo, despacho } = pedido;
  const texto = escrito(cuerpo.texto, 10, 'Escribe qué falló.');
  const origen = unoDe(ORIGENES, cuerpo.origen, 'Falta de dónde salió.');
  calidadDe(despacho).deficiencias.push(nacida(pedido, texto, origen));
}

/** Si alguien más ya la movió, quien llega después lo ve antes de anotar lo suyo. */
function laQueEspera(pedido: Pedido, estados: readonly Estado[]): Deficiencia {
  exigirQueResponda(pedido, 'llevar_el_seguimiento');
  const { deficiencias } = calidadDe(pedido.despacho);
  const una = elDeId(deficiencias, pedido.cuerpo.id, 'No encontré esa deficiencia.');
  return estados.includes(una.estado)
    ? una
    : rechazar(409, 'Esa deficiencia ya cambió: mira cómo va antes de anotar algo más.');
}

export function anotarCausa(pedido: Pedido): void {
  const una = laQueEspera(pedido, ['sin_causa']);
  const { causa, por_que_aqui, grave, generalizada } = pedido.cuerpo;
  una.causa = {
    texto: escrito(causa, 10, 'Escribe por qué pasó.'),
    por_que_aqui: escrito(por_que_aqui, 10, 'Escribe por qué aquí y no en otras.'),
    grave: grave === true,
    generalizada: generalizada === true,
    ...anotado(pedido),
  };
  una.estado = 'sin_accion';
}

export function anotarAccion(pedido: Pedido): void {
  // Dos personas pueden anotar cada quien la suya.
  const una = laQueEspera(pedido, ['sin_accion', 'no_funciono', 'en_curso']);
  const { cuerpo, despacho } = pedido;
  const texto = escrito(cuerpo.texto, 10, 'Escribe qué se va a hacer.');
  const activas = despacho.personas.filter(({ baja }) => !baja);
  const responsable = elDeId(activas, cuerpo.responsable, 'Esa persona no está en tu despacho.').id;
  const para = String(cuerpo.para);
  if (!deIso(para) || para < hoyDe(pedido)) rechazar(400, 'Falta para cuándo.');
  una.acciones.push({ texto, responsable, para, ...anotado(pedido) });
  una.estado = 'en_curso';
}

export function anotarPrueba(pedido: Pedido): void {
  const una = laQueEspera(pedido, ['en_curso']);
  const { texto, funciono } = pedido.cuerpo;
  una.pruebas.push({
    texto: escrito(texto, 10, 'Escribe qué se revisó y qué se vio.'),
    funciono: funciono === true,
    quien: pedido.persona.id,
    fecha: fechaDe(pedido.ahora),
  });
  una.estado = funciono === true ? 'corregida' : 'no_funciono';
}
