// Las notas se leen dentro de la aplicación: nunca se le pasan a otro programa. De lo que citan se abre sólo
// lo que la misma nota dice, y sólo dentro de la auditoría.
import { join } from 'node:path';
import { comoSeLee } from '../../../asistente/chat/comun/bloques.ts';
import { conTituloSinRaya } from '../../../asistente/chat/comun/titulos.ts';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import type { Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Nota } from '../../../cimientos/rutas/comun/registros.ts';
import type { AbrirArchivo, AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { enNota } from '../../../cimientos/texto/comun/citados.ts';
import { sitioDe } from '../../../fuentes/ligas/principal/direcciones.ts';
import type { Escritas } from '../../../fuentes/ligas/principal/escritas.ts';
import { esCorrida, notaDe } from '../../../papeles/lista/principal/entregas.ts';
import { citasDe, DE_LEYES, partir, tituloDe } from '../comun/citas.ts';
import type { LoQueSeAbrio, notas as puente } from '../comun/puente.ts';
import { type Alcance, alcanceDe, alcanceDeCopia, crearLugares, ES_NOTA } from './lugares.ts';

const LARGO_DEL_NOMBRE = 120;
const MAXIMO = 5 * 1024 * 1024;
const NO_VA_EN_UN_NOMBRE = /[\\/:*?"<>|\p{Cc}]/gu;
const SIN_AUDITORIA = 'Primero elige una auditoría.';
const NO_ESTA = 'No encontré la nota.';
const NO_ESTA_AQUI = 'No encontré la nota en la carpeta de trabajo.';
const NO_VIENE = 'Esa nota no viene en la copia: la tiene la compu que lleva la auditoría.';
const NO_SE_SABE_DE_CUAL = 'No encontré la nota de donde viene.';
const YA_NO_ESTA = 'Ya no encontré lo que cita la nota.';
const NO_LO_CITA = 'La nota no cita eso.';
const MUY_GRANDE = 'La nota es demasiado grande para leerla aquí.';

type Leida = { nota: Nota } | { error: string };
/** Lo que hay que abrir con su programa, todavía sin abrirlo. */
type PorAbrir = { abrir: string; tipo: 'archivo' | 'carpeta' } | { url: string };

type Piezas = Pick<Base, 'registro' | 'sistema' | 'linux'> & {
  puerta: Puerta;
  escritas: Pick<Escritas, 'seConoce'>;
};

export function crearNotas({ registro, sistema, linux, puerta, escritas }: Piezas) {
  const lugares = crearLugares({ puerta, sistema, linux });

  const alcance = async (trabajo: string): Promise<Alcance> =>
    alcanceDe(trabajo, await registro.leerAlta(trabajo), anoPedido(trabajo));

  async function textoDe(ruta: string): Promise<string | { error: string }> {
    const datos = await puerta.datos(ruta);
    if (!datos) return { error: NO_ESTA };
    if (datos.bytes > MAXIMO) return { error: MUY_GRANDE };
    const texto = await puerta.leer(ruta);
    return texto === null
      ? { error: NO_ESTA }
      : texto.replace(/^\ufeff/, '').replace(/\r\n?/g, '\n');
  }

  async function leer(
    ruta: string,
    suyo: Alcance,
    buscar = lugares.buscador(suyo),
  ): Promise<Leida> {
    const texto = await textoDe(ruta);
    if (typeof texto !== 'string') return texto;
    const carpeta = lugares.carpetaDe(ruta);
    const citas = await Promise.all(
      citasDe(texto).map(async cita => {
        const hallada = await buscar(cita, carpeta);
        if (!hallada) return null;
        if (!('url' in hallada)) return { texto: cita, tipo: hallada.tipo };
        const seConoce = await escritas.seConoce(hallada.url, suyo.ajena ? null : suyo.trabajo);
        return {
          texto: cita,
          tipo: 'web' as const,
          ...(!seConoce && { sitio: sitioDe(hallada.url) }),
        };
      }),
    );
    return {
      nota: {
        id: ruta,
        ...tituloDe(texto, lugares.nombreDe(ruta)),
        ubicacion: lugares.enPalabras(ruta, suyo),
        texto,
        citas: citas.filter(una => una !== null),
        apartado: null,
      },
    };
  }

  /** Lo que se pide, si está donde las notas alcanzan; con `desde`, sólo lo que esa nota cita. */
  async function hallar(suyo: Alcance, dicho: string, desde?: string): Promise<Leida | PorAbrir> {
    const buscar = lugares.buscador(suyo);
    if (!dicho) return { error: NO_ESTA };
    if (desde !== undefined) {
      const deEsa = await buscar(desde);
      const esEsa = deEsa && 'ruta' in deEsa && deEsa.ruta === desde && deEsa.tipo === 'nota';
      const texto = esEsa ? await textoDe(desde) : null;
      if (typeof texto !== 'string') return { error: NO_SE_SABE_DE_CUAL };
      if (!citasDe(texto).includes(dicho)) return { error: NO_LO_CITA };
    }
    const carpeta = desde === undefined ? null : lugares.carpetaDe(desde);
    const { ruta, apartado } = partir(dicho);
    const entera = await buscar(dicho, carpeta);
    const hallada = entera ?? (apartado === null ? null : await buscar(ruta, carpeta));
    const noEsta = suyo.ajena ? NO_VIENE : NO_ESTA_AQUI;
    if (!hallada) return { error: carpeta === null ? noEsta : YA_NO_ESTA };
    // Una dirección se abre sólo porque una nota la cita.
    if ('url' in hallada) return carpeta === null ? { error: NO_ESTA_AQUI } : hallada;
    if (hallada.tipo !== 'nota') return { abrir: hallada.ruta, tipo: hallada.tipo };
    const leida = await leer(hallada.ruta, suyo, buscar);
    return 'nota' in leida && !entera ? { nota: { ...leida.nota, apartado } } : leida;
  }

  /** Como se ve, para llevársela: lo que cita va por su nombre. */
  async function paraLlevar(suyo: Alcance, id: string): Promise<string | null> {
    const hallada = await hallar(suyo, id);
    if (!('nota' in hallada) || hallada.nota.id !== id) return null;
    const { texto, citas } = hallada.nota;
    const tipos = new Map(citas.map(cita => [cita.texto, cita.tipo]));
    return comoSeLee(enNota(conTituloSinRaya(texto), cita => tipos.get(cita.trim())));
  }

  return {
    alcance,
    hallar,
    paraLlevar,
    /** Abre un archivo de la auditoría con su programa; si es una nota, la lee. */
    leerOAbrir:
      (abrir: AbrirArchivo): AbrirDeUna =>
      async (ruta, trabajo) =>
        trabajo && ES_NOTA.test(ruta) ? leer(ruta, await alcance(trabajo)) : abrir(ruta),
  };
}

export type Notas = ReturnType<typeof crearNotas>;

export type ParaContestar = Pick<Base, 'conocida'> & {
  puerta: Puerta;
  esCopia: (trabajo: unknown) => trabajo is string;
  notas: Notas;
  /** El de la auditoría de esa carpeta, o el de su copia. */
  guardarDe: (trabajo: unknown) => Guardar;
  abrir: AbrirDeUna;
  escritas: Pick<Escritas, 'abrir'>;
  /** Lo que cambió en las leyes, que también se lee como nota. */
  novedades: () => Promise<string | null>;
};

export function contestarNotas({
  abrir,
  conocida,
  esCopia,
  escritas,
  guardarDe,
  notas,
  novedades,
  puerta,
}: ParaContestar): Respuestas<typeof puente> {
  const alcance = (trabajo: string) =>
    esCopia(trabajo) ? alcanceDeCopia(trabajo) : notas.alcance(trabajo);
  /** Por qué no se ve la carpeta de esa auditoría: entonces no es que la nota no esté. */
  const sinCarpeta = (trabajo: string): Promise<string | null> =>
    puerta.datos(join(trabajo, '_control')).then(
      () => null,
      (falla: Error) => falla.message,
    );
  return {
    async abrirNota(pedido): Promise<LoQueSeAbrio> {
      const trabajo = pedido?.trabajo;
      if (!esCopia(trabajo) && !conocida(trabajo)) return { error: SIN_AUDITORIA };
      const desde = pedido.desde === undefined ? undefined : String(pedido.desde);
      const { corrida } = pedido;
      const dicho = esCorrida(corrida)
        ? ((await notaDe(puerta, trabajo, corrida)) ?? '')
        : String(pedido.ruta ?? '').trim();
      const hallado = await notas.hallar(await alcance(trabajo), dicho, desde);
      if ('error' in hallado) return { error: (await sinCarpeta(trabajo)) ?? hallado.error };
      if ('url' in hallado) {
        const suya = esCopia(trabajo) ? null : trabajo;
        return { ...(await escritas.abrir(hallado.url, suya, pedido.leyo)), abierto: 'web' };
      }
      if (!('abrir' in hallado)) return hallado;
      const abierto = await abrir(hallado.abrir, trabajo);
      return 'ok' in abierto ? { ...abierto, abierto: hallado.tipo } : abierto;
    },
    async notaEnWord(pedido) {
      const trabajo = pedido?.trabajo;
      const texto = !(esCopia(trabajo) || conocida(trabajo))
        ? null
        : pedido.id === DE_LEYES
          ? await novedades().then(dicho => dicho && comoSeLee(conTituloSinRaya(dicho)))
          : await notas.paraLlevar(await alcance(trabajo), String(pedido.id));
      if (texto === null) return { error: NO_ESTA };
      const { dicho: _, ...hecho } = await guardarDe(trabajo)(pedido, {
        titulo: 'Guardar la nota en Word',
        nombre: `${enUnRenglon(String(pedido.titulo ?? '').replace(NO_VA_EN_UN_NOMBRE, ' '), LARGO_DEL_NOMBRE) || 'Nota'}.docx`,
        programa: 'nota_word.py',
        args: ruta => ['--desde', '-', '--docx', ruta],
        entrada: texto,
      });
      return hecho;
    },
  };
}
