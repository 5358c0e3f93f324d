// Lo que contestan los conteos mientras la aplicación se fotografía: lo escrito se revisa igual, y nada se guarda.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { desdeElCelular } from '../comun/celular.ts';
import type { PhoneArrival, PhoneCountContext } from '../comun/del_celular.ts';
import {
  ARQUEO_DE_EJEMPLO,
  type EjemploDeConteos,
  LISTA_DE_EJEMPLO,
  ejemplo as losDeSiempre,
} from '../comun/ejemplo.ts';
import { paraLaHoja } from '../comun/hoja.ts';
import type { conteos } from '../comun/puente.ts';
import type { TeamCountList } from '../comun/registros.ts';
import { valido } from '../comun/revisar.ts';
import { paraLaSeccion } from '../comun/seccion.ts';
import * as pedidos from './pedidos.ts';
import { type CualPapel, falta, PAPELES } from './pedidos.ts';

/** Lo que una escena puede cambiar. */
export const foto = {
  apagada: false,
  conteos: null as EjemploDeConteos | null,
  contexto: {
    sinNube: false,
    sabido: true,
    copiaDespacho: true,
    copiaAuditoria: null,
    rol: 'encargado',
    titular: false,
    celularMio: true,
  } as PhoneCountContext,
  llegada: null as PhoneArrival | null,
  delEquipo: [] as TeamCountList[],
};
const COMO_SIEMPRE = structuredClone(foto);
export const comoSiempre = (): void => void Object.assign(foto, structuredClone(COMO_SIEMPRE));

const suyos = () => foto.conteos ?? losDeSiempre();
const armada = (revisado: object, id: string) =>
  falta(revisado) ? revisado : ({ ok: true, id } as const);
const anotado = (revisado: object) => (falta(revisado) ? revisado : ({ ok: true } as const));
function guardado(id: unknown, papel: CualPapel) {
  const revisado = pedidos.cualDeLista(id);
  if (falta(revisado)) return revisado;
  return { ok: true, nombre: `${PAPELES[papel].titulo}.${pedidos.extension(papel)}` } as const;
}

export const ejemplo: Respuestas<typeof conteos> = {
  tomaEstado() {
    if (foto.apagada) return { prendida: false };
    const { llegada, delEquipo } = foto;
    const celular = desdeElCelular(foto.contexto);
    return paraLaSeccion(suyos().estado, { celular, llegada, delEquipo });
  },
  tomaVer: id =>
    valido.id(id) === null || foto.apagada ? null : paraLaHoja(suyos().ver[id] ?? null),
  tomaElegirInventario: () => ({ nombre: 'Inventario al 31 de diciembre.xlsx' }),
  tomaEscoger: pedido => armada(pedidos.escoger(pedido), LISTA_DE_EJEMPLO),
  tomaArqueo: pedido => armada(pedidos.arqueo(pedido), ARQUEO_DE_EJEMPLO),
  tomaElegirFoto: pedido => (pedidos.deQueFoto(pedido) ? { nombre: 'foto_del_anaquel.jpg' } : null),
  tomaContar: pedido => anotado(pedidos.contar(pedido)),
  tomaAgregar: pedido => anotado(pedidos.agregar(pedido)),
  tomaArqueoContar: pedido => anotado(pedidos.arqueoContar(pedido)),
  tomaQuitar: pedido => anotado(pedidos.quitar(pedido)),
  tomaHoja: ({ id, contado }) => guardado(id, contado ? 'contado' : 'contar'),
  tomaMemorandum: id => guardado(id, 'memorandum'),
  tomaRecibir: () => null,
};
