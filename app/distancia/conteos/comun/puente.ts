// La toma física y el arqueo de una auditoría: qué hay que contar, lo contado y sus papeles.
import { avisa, pide, pideDe } from '../../../cimientos/puente/comun/tabla.ts';
import type { PhoneCountReceipt } from './del_celular.ts';
import type { CountSection, CountSheet } from './pintado.ts';

interface DeQuien {
  quien: string;
}

interface UnaVez {
  /** La misma cada vez que se intenta: lo que ya se había anotado no queda doble. */
  vez?: string;
}

/** Las cantidades, como las escribió la persona: quien contesta las revisa. */
export interface PorEscoger extends DeQuien, UnaVez {
  titulo: string;
  fecha: string;
  valor: number | string;
  azar: number | string;
  piso: number | string;
  ensenarCliente: boolean;
}

export interface ArqueoNuevo extends DeQuien, UnaVez {
  titulo: string;
  saldo: string;
  fecha: string;
}

/** El nombre de la foto que enseña la pregunta, o null: sólo ésa va con lo contado. */
interface ConFoto {
  foto?: string | null;
}

export interface RenglonContado extends DeQuien, ConFoto {
  id: string;
  renglon: number;
  contado: string;
  nota: string;
}

export interface CosaVista extends DeQuien, ConFoto, UnaVez {
  id: string;
  descripcion: string;
  contado: string;
  codigo?: string;
  ubicacion?: string;
  unidad?: string;
  nota?: string;
}

/** Lo que hay en la caja, como está escrito: de cada valor, sus piezas. */
export interface CajaEscrita {
  billetes: Record<string, string | number | null>;
  monedas: Record<string, string | number | null>;
  vales: { concepto: string; importe: string }[];
  comprobantes: { concepto: string; importe: string }[];
  nota: string;
}

type Nombrado = { nombre: string } | null;
type Armada = { ok: true; id: string } | { error: string };
type Anotado = { ok: true } | { error: string };
type Guardada = { ok: true; nombre: string } | { cancelado: true } | { error: string };

export const conteos = {
  tomaEstado: pideDe<() => CountSection>('toma:estado', { callada: true }),
  tomaVer: pideDe<(id: string) => CountSheet | { error: string } | null>('toma:ver'),
  tomaElegirInventario: pideDe<() => Nombrado>('toma:elegirInventario'),
  tomaEscoger: pideDe<(d: PorEscoger) => Armada>('toma:escoger'),
  tomaArqueo: pideDe<(d: ArqueoNuevo) => Armada>('toma:arqueo'),
  /** `clave` es «r» y el número del renglón, o «nuevo». */
  tomaElegirFoto: pideDe<(d: { id: string; clave: string }) => Nombrado>('toma:elegirFoto'),
  tomaContar: pideDe<(d: RenglonContado) => Anotado>('toma:contar'),
  tomaAgregar: pideDe<(d: CosaVista) => Anotado>('toma:agregar'),
  tomaArqueoContar:
    pideDe<(d: { id: string; conteo: CajaEscrita } & DeQuien) => Anotado>('toma:arqueoContar'),
  tomaQuitar: pideDe<(d: { id: string } & DeQuien) => Anotado>('toma:quitar'),
  /** En Excel: la hoja para contar a ciegas, o lo ya contado contra libros. */
  tomaHoja: pideDe<(d: { id: string; contado: boolean }) => Guardada>('toma:hoja'),
  /** El memorándum de la observación, en Word. */
  tomaMemorandum: pideDe<(id: string) => Guardada>('toma:memorandum'),
  /** Trae lo contado en los celulares, de todas las auditorías de esta compu. */
  tomaRecibir: pide<() => PhoneCountReceipt | null>('toma:recibir'),
  /** Llegó algo del celular: cuántos renglones. */
  alTomaLlego: avisa<{ n: number }>('toma:llego'),
};
