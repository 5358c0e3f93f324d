// La toma física y el arqueo de la auditoría: lo que pide la página se revisa y lo hace el programa que los lleva.
import { basename } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ejercicioDe, enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import { conFecha, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { PhoneArrival, PhoneCountBlock } from '../comun/del_celular.ts';
import { paraLaHoja } from '../comun/hoja.ts';
import type { conteos } from '../comun/puente.ts';
import type { CountState, CountView, TeamCountList } from '../comun/registros.ts';
import { valido } from '../comun/revisar.ts';
import { paraLaSeccion } from '../comun/seccion.ts';
import { crearElegidos } from './elegidos.ts';
import * as pedidos from './pedidos.ts';
import { type ConFoto, type CualPapel, falta, PAPELES } from './pedidos.ts';

const PROGRAMA = 'toma.py';
const SIN_INVENTARIO = 'Primero elige el inventario del cliente.';
const NO_ESTA = 'No se encontró esa lista.';
const NO_SE_LEYO = 'No se pudo leer lo que se ha contado; intenta otra vez.';

interface Piezas extends Pick<Base, 'programa'> {
  escritorio: Pick<Base['escritorio'], 'elegirArchivos'>;
  registro: Pick<Base['registro'], 'leerAlta'>;
  puerta: Pick<Puerta, 'datos'>;
  enEsta: EnEsta;
  guardar: Guardar;
  /** El candado de los conteos. */
  prendida: () => boolean;
  celular: (trabajo: string) => Promise<PhoneCountBlock>;
  llegada: (trabajo: string) => PhoneArrival | null;
}

const leerEstado = (programa: Base['programa'], trabajo: string): Promise<CountState | null> =>
  preguntar(programa, [PROGRAMA, 'estado', '--json'], trabajo).then(
    dicho => dicho as unknown as CountState,
    () => null,
  );

export function crearConteos(piezas: Piezas): Omit<Respuestas<typeof conteos>, 'tomaRecibir'> {
  const { enEsta, escritorio, programa, prendida } = piezas;
  const elegidos = crearElegidos();
  const delInventario = (trabajo: string) => `${enSuAno(trabajo)}|inventario`;

  const ver = async (id: string, trabajo: string): Promise<CountView> =>
    preguntar(programa, [PROGRAMA, 'ver', '--toma', id, '--json'], trabajo).catch(() => ({
      error: NO_SE_LEYO,
    }));

  async function delEquipo(trabajo: string): Promise<TeamCountList[]> {
    const { salida } = await programa('en_equipo.py', ['tomas', '--json'], { cwd: trabajo });
    const dicho = ultimoJson(salida);
    return Array.isArray(dicho)
      ? dicho.filter(esRegistro).map(una => una as unknown as TeamCountList)
      : [];
  }

  /** Donde están los archivos del cliente, si su carpeta contesta. */
  async function inicio(trabajo: string): Promise<{ inicio?: string }> {
    const alta = await piezas.registro.leerAlta(trabajo);
    const carpeta = alta?.ejercicios?.[ejercicioDe(trabajo, alta) ?? '']?.carpetas?.cliente;
    const esta = carpeta && (await piezas.puerta.datos(carpeta).catch(() => null));
    return esta ? { inicio: carpeta } : {};
  }

  async function armar(
    trabajo: string,
    orden: pedidos.Orden,
    noSePudo: string,
  ): Promise<{ ok: true; id: string } | { error: string }> {
    const { dicho, error } = await enEsta({ trabajo }, PROGRAMA, orden.args, { noSePudo });
    const id = valido.id(esRegistro(dicho?.toma) ? dicho.toma.id : null);
    return id === null ? { error: error ?? noSePudo } : { ok: true, id };
  }

  async function anotar(trabajo: string, { args, entrada }: pedidos.Orden) {
    const { error } = await enEsta({ trabajo }, PROGRAMA, args, { entrada });
    return error === undefined ? ({ ok: true } as const) : { error };
  }

  /** La foto va con lo contado si es la que la persona ve, y se olvida hasta que quedó guardada. */
  async function conSuFoto(pedido: { foto?: string | null }, trabajo: string, que: ConFoto) {
    const clave = `${trabajo}|${que.id}|${que.clave}`;
    const foto = elegidos.el(clave, pedido.foto);
    const suya = foto === null ? [] : ['--foto', foto];
    const hecho = await anotar(trabajo, { args: [...que.antes, ...suya, ...que.despues] });
    if (foto !== null && 'ok' in hecho) elegidos.olvidar(clave, foto);
    return hecho;
  }

  async function guardar(cual: unknown, papel: CualPapel, trabajo: string) {
    const revisado = pedidos.cualDeLista(cual);
    if (falta(revisado)) return revisado;
    const { titulo, en, args, mas } = PAPELES[papel];
    const { toma } = await ver(revisado.id, trabajo);
    const nombre = [titulo, toma?.titulo].filter(Boolean).join(' - ');
    const hecho = await piezas.guardar(
      { trabajo },
      {
        titulo: `Guardar en ${en}`,
        programa: PROGRAMA,
        nombre: conFecha(nombre, pedidos.extension(papel)),
        args: ruta => [args[0], '--toma', revisado.id, args[1], ruta, ...mas],
        noSePudo: `No se pudo armar el ${en}.`,
      },
    );
    return 'ok' in hecho ? ({ ok: true, nombre: basename(hecho.ruta) } as const) : hecho;
  }

  return {
    async tomaEstado(trabajo) {
      if (!prendida()) return { prendida: false };
      const estado = await leerEstado(programa, trabajo);
      if (!estado)
        return {
          prendida: true,
          tomas: [],
          cuenta: { texto: 'Sin leer', tono: '' },
          error: NO_SE_LEYO,
        };
      if (estado.prendida === false || estado.apagada) return { prendida: false };
      const [otras, celular] = await Promise.all([delEquipo(trabajo), piezas.celular(trabajo)]);
      return paraLaSeccion(estado, { celular, llegada: piezas.llegada(trabajo), delEquipo: otras });
    },

    async tomaVer(id, trabajo) {
      if (valido.id(id) === null || !prendida()) return null;
      const vista = await ver(id, trabajo);
      return paraLaHoja(vista) ?? { error: vista.error || NO_ESTA };
    },

    async tomaElegirInventario(trabajo) {
      const [ruta] = await escritorio.elegirArchivos({
        titulo: 'Elige el inventario del cliente (su Excel)',
        boton: 'Elegir',
        ...(await inicio(trabajo)),
        tipos: { nombre: 'Excel', extensiones: ['xlsx', 'xlsm', 'xls'] },
      });
      return ruta ? elegidos.guardar(delInventario(trabajo), ruta) : null;
    },

    async tomaEscoger(pedido, trabajo) {
      const revisado = pedidos.escoger(pedido);
      if (falta(revisado)) return revisado;
      const archivo = elegidos.el(delInventario(trabajo));
      if (archivo === null) return { error: SIN_INVENTARIO };
      const hecho = await armar(
        trabajo,
        { args: revisado.con(archivo) },
        'No se pudo armar la lista.',
      );
      if ('ok' in hecho) elegidos.olvidar(delInventario(trabajo), archivo);
      return hecho;
    },

    async tomaArqueo(pedido, trabajo) {
      const revisado = pedidos.arqueo(pedido);
      return falta(revisado) ? revisado : armar(trabajo, revisado, 'No se pudo armar el arqueo.');
    },

    async tomaElegirFoto(pedido, trabajo) {
      const suya = pedidos.deQueFoto(pedido);
      if (!suya) return null;
      const [ruta] = await escritorio.elegirArchivos({
        titulo: 'Elige la foto',
        boton: 'Elegir',
        tipos: { nombre: 'Fotos', extensiones: ['jpg', 'jpeg', 'png'] },
      });
      return ruta ? elegidos.guardar(`${trabajo}|${suya.id}|${suya.clave}`, ruta) : null;
    },

    async tomaContar(pedido, trabajo) {
      const revisado = pedidos.contar(pedido);
      return falta(revisado) ? revisado : conSuFoto(pedido, trabajo, revisado);
    },

    async tomaAgregar(pedido, trabajo) {
      const revisado = pedidos.agregar(pedido);
      return falta(revisado) ? revisado : conSuFoto(pedido, trabajo, revisado);
    },

    async tomaArqueoContar(pedido, trabajo) {
      const revisado = pedidos.arqueoContar(pedido);
      return falta(revisado) ? revisado : anotar(trabajo, revisado);
    },

    async tomaQuitar(pedido, trabajo) {
      const revisado = pedidos.quitar(pedido);
      return falta(revisado) ? revisado : anotar(trabajo, revisado);
    },

    tomaHoja: async (pedido, trabajo) =>
      guardar(pedido?.id, pedido?.contado === true ? 'contado' : 'contar', trabajo),

    tomaMemorandum: (id, trabajo) => guardar(id, 'memorandum', trabajo),
  };
}
