// Los registros que dejan los programas del SAT, sólo con la forma que la página espera.
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { EnLista, Lista69b, Proveedor } from './lista69b.ts';
import type { Avance, Empresa, Fin, Folios, Prueba, Pruebas } from './registros.ts';

type Dicho = Record<string, unknown>;

const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '');
const numero = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : 0;
const registro = (valor: unknown): Dicho => (esRegistro(valor) ? valor : {});

/** Sólo los que vengan, con su tipo. */
function tomar<T>(de: Dicho, tipo: 'string' | 'number' | 'boolean', ...campos: (keyof T)[]) {
  const suyos = campos.filter(campo => typeof de[campo as string] === tipo);
  return Object.fromEntries(suyos.map(campo => [campo, de[campo as string]])) as Partial<T>;
}

const folios = (de: Dicho): Folios => ({
  total: numero(de.total),
  bajados: numero(de.bajados),
  faltan: numero(de.faltan),
});

export const leerAvance = (dicho: unknown): Avance => {
  const de = registro(dicho);
  return {
    ...tomar<Avance>(de, 'string', 'ejercicio', 'hasta', 'rfc'),
    ...tomar<Avance>(de, 'number', 'rangos', 'hechos', 'registros', 'falta_segundos'),
    ...tomar<Avance>(de, 'boolean', 'terminado'),
    ...(esRegistro(de.folios) && { folios: folios(de.folios) }),
  };
};

/** Un renglón del programa que cuenta cómo va; null si es otra cosa. */
export function leerPaso(dicho: unknown): (Avance & Partial<Folios> & { evento: string }) | null {
  if (!esRegistro(dicho) || typeof dicho.evento !== 'string') return null;
  const { evento } = dicho;
  return { evento, ...leerAvance(dicho), ...(evento === 'avance_xml' && folios(dicho)) };
}

/** De quién es un certificado; null si no se pudo leer. */
export function leerEmpresa(dicho: unknown): Empresa | null {
  const { rfc, nombre } = registro(dicho);
  return texto(rfc) ? { rfc: texto(rfc), nombre: texto(nombre) } : null;
}

const NO_SE_PUDO: Fin = {
  ok: false,
  que_hacer: 'No se pudo bajar del SAT: vuelve a intentarlo.',
};

/** Cómo acabó. Si lo último que dijo era su avance, no acabó: se cortó. */
export function leerFin(dicho: unknown): Fin {
  if (!esRegistro(dicho) || 'evento' in dicho) return { ...NO_SE_PUDO };
  return {
    ok: dicho.ok === true,
    ...tomar<Fin>(dicho, 'boolean', 'terminado', 'detenido', 'efirma', 'ocupado', 'incompleto'),
    ...tomar<Fin>(dicho, 'string', 'error', 'que_hacer', 'por'),
  };
}

/** Las del ejercicio que se bajó. */
export function leerPruebas(dicho: unknown, ejercicio: string | undefined): Pruebas | null {
  // Las versiones de antes sólo guardaban las últimas.
  const { ejercicios = { [ejercicio ?? '']: dicho } } = registro(dicho);
  const suyas = ejercicio && registro(ejercicios)[ejercicio];
  if (!esRegistro(suyas)) return null;
  return {
    ok: suyas.ok === true,
    cuando: texto(suyas.cuando),
    ...tomar<Pruebas>(suyas, 'string', 'aviso', 'nota'),
    ...tomar<Pruebas>(suyas, 'number', 'registros'),
    ...tomar<Pruebas>(suyas, 'boolean', 'completo'),
    pruebas: registros(suyas.pruebas).map(
      (una): Prueba => ({
        id: texto(una.id),
        titulo: texto(una.titulo),
        cuantos: numero(una.cuantos),
        ...tomar<Prueba>(una, 'number', 'por_bajar'),
        monto: numero(una.monto),
        que_hacer: texto(una.que_hacer),
        fundamento: texto(una.fundamento),
        ejemplos: registros(una.ejemplos).map(uno => ({
          uuid: texto(uno.uuid),
          fecha: texto(uno.fecha),
          monto: numero(uno.monto),
          ...(texto(uno.lado) && { lado: texto(uno.lado) }),
        })),
      }),
    ),
  };
}

const suma = (dicho: unknown) => {
  const { comprobantes, monto } = registro(dicho);
  return { comprobantes: numero(comprobantes), monto: numero(monto) };
};

const enLista = (uno: Dicho): EnLista => ({
  rfc: texto(uno.rfc),
  nombre: texto(uno.nombre),
  situacion: texto(uno.situacion),
  fecha: texto(uno.fecha),
  desde: texto(uno.desde),
  indicio: uno.indicio === true,
});

/** Lo del ejercicio que se bajó; null si no se ha revisado. */
export function leerLista69b(dicho: unknown, ejercicio: string | undefined): Lista69b | null {
  const suya = ejercicio && registro(registro(dicho).ejercicios)[ejercicio];
  if (!esRegistro(suya)) return null;
  const lista = registro(suya.lista);
  return {
    ok: suya.ok === true,
    ...tomar<Lista69b>(suya, 'string', 'error', 'que_hacer', 'aviso', 'nota'),
    ...tomar<Lista69b>(suya, 'number', 'registros'),
    anios: textos(suya.anios),
    proveedores: numero(suya.proveedores),
    con_indicio: numero(suya.con_indicio),
    lista: { actualizada: texto(lista.actualizada), bajada: texto(lista.bajada) },
    hallados: registros(suya.hallados).map(
      (uno): Proveedor => ({
        ...enLista(uno),
        anios: registros(uno.anios).map(a => ({ anio: texto(a.anio), ...suma(a) })),
        despues_de_presuncion: suma(uno.despues_de_presuncion),
      }),
    ),
    empresa: esRegistro(suya.empresa) ? enLista(suya.empresa) : null,
    pendientes: textos(suya.pendientes),
    ...tomar<Lista69b>(suya, 'boolean', 'sin_anotar'),
  };
}
