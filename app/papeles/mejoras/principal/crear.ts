// Lo que alguien le cambiaría a un papel terminado. Lo anota el plugin; aquí se le arma su mensaje al
// asistente, y se escoge el archivo que una persona arregló a mano.
import { basename, extname, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { deQuien, type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import {
  archivo,
  cambioDe,
  deMemoria,
  desde,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { fondoDeOtras } from '../../../equipo/entre_compus/comun/fondo.ts';
import type { EquipoDelPanel } from '../../../equipo/entre_compus/comun/visor.ts';
import { cambiosEnPalabras } from '../comun/cambios.ts';
import { juntas, type MejorasDeOtra } from '../comun/juntas.ts';
import { delPapel, todas } from '../comun/leer.ts';
import { mensajeMejorado, mensajeYa } from '../comun/mensajes.ts';
import type { mejoras } from '../comun/puente.ts';
import { leerEnsenado, leerTapados, type Tapado } from '../comun/tapados.ts';

const REGISTRO = join('_control', 'mejoras.jsonl');
const LARGO_DEL_NOMBRE = 120;
const RAZON = 12;
const NO_SE_GUARDO = 'No se pudo guardar; intenta otra vez.';
const NO_SE_COPIO = 'No se pudo copiar tu versión a la carpeta de trabajo; intenta otra vez.';
const NO_SE_COMPARO = 'No se pudo comparar tu versión.';
const SIN_RAZON =
  'Falta su porqué: deshacer lo que hizo Varemo va con por qué, y el asistente lo revisa antes.';

type Piezas = Pick<Base, 'conocida' | 'escritorio'> & { enEsta: EnEsta; puerta: Puerta };

export function crearMejoras({
  conocida,
  enEsta,
  escritorio,
  puerta,
}: Piezas): Respuestas<typeof mejoras> {
  return {
    async mejorasDelPapel(pedido) {
      const trabajo = pedido?.trabajo;
      if (!conocida(trabajo)) return [];
      return delPapel(
        (await puerta.leer(join(trabajo, REGISTRO))) ?? '',
        pedido.rubro,
        pedido.papel,
        anoPedido(trabajo),
      );
    },

    async mejorar(pedido) {
      const { rubro, papel, texto, quien, ya = false } = pedido ?? {};
      const { dicho, error } = await enEsta(pedido, 'mejoras.py', ['comentar', '--desde', '-'], {
        entrada: JSON.stringify({ rubro, papel, texto, quien, ya: ya === true }),
        noSePudo: NO_SE_GUARDO,
      });
      if (error !== undefined) return { error };
      // Como quedó escrita: sin blancos de más y cortada.
      const suya = dicho as unknown as Parameters<typeof mensajeYa>[0];
      const anotada = { ok: true as const, id: suya.id, quien: suya.quien };
      if (!ya) return anotada;
      const { pedido: mensaje, visible } = mensajeYa(suya);
      return { ...anotada, mensaje, visible };
    },

    async mejoraArchivo(pedido) {
      const { rubro, papel } = pedido ?? {};
      const quien = enUnRenglon(pedido?.quien, LARGO_DEL_NOMBRE);
      if (!conocida(pedido?.trabajo)) return { error: 'Primero elige una auditoría.' };
      if (!quien) return { error: 'Escribe quién lo pide.' };
      const [archivo] = await escritorio.elegirArchivos({
        titulo: `Elige tu versión de “${papel}”, arreglada a mano`,
        boton: 'Comparar',
        tipos: { nombre: 'Excel o Word', extensiones: ['xlsx', 'xlsm', 'docx'] },
      });
      if (!archivo) return { cancelado: true };
      const texto = `Ya lo mejoré yo: “${basename(archivo, extname(archivo))}”`;
      const guardada = await enEsta(
        pedido,
        'mejoras.py',
        ['comentar', '--desde', '-', '--version', archivo],
        { entrada: JSON.stringify({ rubro, papel, texto, quien }), noSePudo: NO_SE_COPIO },
      );
      if (guardada.error !== undefined) return { error: guardada.error };
      const suya = guardada.dicho as unknown as Parameters<typeof mensajeMejorado>[0];
      const { dicho, error } = await enEsta(pedido, 'mejoras.py', ['comparar', '--id', suya.id], {
        noSePudo: NO_SE_COMPARO,
      });
      if (error !== undefined) return { error, id: suya.id };
      const cambios = cambiosEnPalabras(dicho);
      const alAsistente = mensajeMejorado(suya, {
        total: cambios.total,
        archivo: String(dicho.archivo),
      });
      return {
        ok: true,
        id: suya.id,
        quien: suya.quien,
        cambios,
        mensaje: alAsistente.pedido,
        visible: alAsistente.visible,
      };
    },

    async seVioLaRegla(pedido) {
      const args = ['regla_vista', `--id=${pedido.id}`, '--desde=-'];
      const entrada = JSON.stringify({ regla: String(pedido.regla) });
      const { error } = await enEsta(pedido, 'mejoras.py', args, { entrada });
      return error === undefined ? { ok: true } : { error };
    },

    async dejarLaRegla(pedido) {
      const args = ['dejar_regla', `--id=${pedido.id}`, ...deQuien(pedido)];
      const { error } = await enEsta(pedido, 'mejoras.py', args);
      return error === undefined ? { ok: true } : { error };
    },

    async quitarLoDeOtra(pedido) {
      const args = ['quitar_de_otra', `--papel=${pedido.papel}`, ...deQuien(pedido)];
      const { error } = await enEsta(pedido, 'mejoras.py', args, {
        noSePudo: 'No se pudo quitar.',
      });
      return error === undefined ? { ok: true } : { error };
    },

    async deshacerMejora(pedido) {
      const { id } = pedido ?? {};
      if (typeof id !== 'string' || !/^M\d+$/.test(id))
        return { error: 'No sé qué mejora deshacer.' };
      const razon = String(pedido.razon ?? '').trim();
      if (razon.length < RAZON) return { error: SIN_RAZON };
      const { dicho, error } = await enEsta(
        pedido,
        'mejoras.py',
        ['deshacer', '--id', id, ...deQuien(pedido), '--razon', razon],
        { noSePudo: 'No se pudo deshacer.' },
      );
      return error === undefined ? { ok: true, archivos: textos(dicho.archivos) } : { error };
    },
  };
}

/** Dos renglones seguidos pueden tener la misma hora: su tamaño los distingue. */
const huella: Fuente<string> = async ({ puerta, trabajo }) => {
  const datos = await puerta.datos(join(trabajo, REGISTRO));
  return datos ? `${datos.cambio}|${datos.bytes}` : '';
};

/** Lo que anotaron las otras compus de la auditoría: sus mismos renglones. */
const deOtras = (equipo: EquipoDelPanel | null): MejorasDeOtra[] =>
  fondoDeOtras(equipo, 'mejoras').map(({ de, datos }) => ({
    de,
    lista: todas((Array.isArray(datos) ? datos : []).map(uno => JSON.stringify(uno)).join('\n')),
  }));

export const claveDeLasMejoras = (delEquipo: (trabajo: string) => EquipoDelPanel | null) =>
  desde(
    [
      desde([huella], async (hay, { puerta, trabajo }) =>
        hay ? todas((await puerta.leer(join(trabajo, REGISTRO))) ?? '') : [],
      ),
      deMemoria(delEquipo),
    ],
    (suyas, equipo) => juntas(suyas, deOtras(equipo)),
  );

export const claveDeLoEnsenado = archivo('_control/instructivos_de_otras.json', leerEnsenado);

const losInstructivos: Fuente<number> = async ({ puerta, trabajo }) =>
  (await puerta.datos(join(trabajo, 'instructivos')))?.cambio ?? 0;

/** Se revisa al abrir la auditoría, que puede ser con otra versión de Varemo, y al cambiar los suyos. */
export const claveDeLosTapados = (programa: CorrerPrograma, alAcabar: () => void) =>
  respuestaDe<readonly Tapado[]>({
    cuando: [losInstructivos, cambioDe('instructivos.json')],
    async correr(trabajo, vuelta) {
      // Sin ninguno propio, los de Varemo se usan como vienen.
      if ((await losInstructivos(vuelta)) === 0) return [];
      const dicho = await preguntar(programa, ['mejoras.py', 'tapados', '--json'], trabajo);
      return leerTapados(dicho.tapados);
    },
    alAcabar,
  });
