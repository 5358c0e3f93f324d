// Las preguntas del asistente: se leen de la auditoría y las contesta un programa del plugin.
import { join, resolve } from 'node:path';
import type { Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { leerSano, type Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { anosCerrados } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { deQuien, type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import {
  archivo,
  deMemoria,
  desde,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { abrirDeFuera, adentro } from '../../../cimientos/rutas/principal/dentro.ts';
import type { Escritas } from '../../../fuentes/ligas/principal/escritas.ts';
import type { EnLosMapas } from '../comun/ficha.ts';
import { CABE_LA_RAZON } from '../comun/palabras.ts';
import type { DeLasTarjetas } from '../comun/panel.ts';
import type { tarjetas } from '../comun/puente.ts';
import {
  crudas,
  cuentaDeLaFicha,
  enLosMapas,
  entraron,
  esWeb,
  fuenteDe,
  PREGUNTAS,
  paraElChat,
  tarjetaDe,
} from './leer.ts';

const NO_ESTA = 'No se encontró la fuente.';
const NINGUNA: EnLosMapas = { porPasar: [], mas: 0, enEspera: 0 };
const MUY_LARGA = 'Es muy larga para una tarjeta: escríbela en el chat.';
/** Lo que cabe en los argumentos de un programa, en cualquier sistema. */
const CABE = 8000;
/** Cada cuánto se deja de ver lo que ya pasó hace mucho. */
const UN_RATO = 600_000;

/** En una sola frase: mientras sean los mismos, las tarjetas no se arman otra vez. */
const cerrados: Fuente<string> = async ({ trabajo }) => (await anosCerrados(trabajo)).join();

type ParaLasClaves = Pick<Base, 'anotar' | 'programa'> & { alAcabar: () => void };

/** Cuáles mapas hay y cuándo cambiaron. */
const mapas: Fuente<string> = async ({ puerta, trabajo }) =>
  (await puerta.listar(trabajo))
    .filter(({ nombre }) => /^MAPA_.*\.md$/i.test(nombre))
    .map(({ nombre, cambio }) => `${nombre}|${cambio}`)
    .join('\n');

export const clavesDeLasTarjetas = ({
  alAcabar,
  anotar,
  programa,
}: ParaLasClaves): { [K in keyof DeLasTarjetas]: Fuente<DeLasTarjetas[K]> } => {
  const todas = archivo(PREGUNTAS, crudas);
  const cadaRato = deMemoria(() => Math.floor(Date.now() / UN_RATO));
  const enMapas = respuestaDe<EnLosMapas>({
    cuando: [mapas],
    correr: async (trabajo, vuelta) =>
      (await mapas(vuelta))
        ? enLosMapas(await preguntar(programa, ['preguntas.py', 'propuestas', '--json'], trabajo))
        : null,
    alAcabar,
    anotar,
  });
  return {
    preguntas: desde([todas, cerrados, cadaRato], (lista, anos) =>
      paraElChat(lista, Date.now(), anos),
    ),
    ficha: desde([todas], lista => cuentaDeLaFicha(lista)),
    // Sin mapas no hay qué preguntar: se sabe desde la primera vuelta.
    propuestas: desde([mapas, enMapas], (hay, dichas) => (hay ? dichas : NINGUNA)),
    entraron: desde([todas, cadaRato], lista => entraron(lista)),
  };
};

const leer = async (trabajo: string) => crudas(await leerSano(join(trabajo, PREGUNTAS)));

/** Las que nombra el chat guardado, con lo que se decidió en cada una. */
export const tarjetasDelChat = async (
  trabajo: string,
  ids: ReadonlySet<string>,
): Promise<Tarjeta[]> => (await leer(trabajo)).filter(({ id }) => ids.has(id)).map(tarjetaDe);

type Piezas = Pick<Base, 'conocida' | 'registro'> & {
  puerta: Puerta;
  enEsta: EnEsta;
  abrir: AbrirDeUna;
  escritas: Pick<Escritas, 'abrir'>;
};

const paraElAsistente = ({ mensaje, visible }: Record<string, unknown>) => ({
  ok: true as const,
  mensaje: String(mensaje ?? ''),
  visible: String(visible ?? ''),
});

/** La auditoría pudo cambiar de lugar, o de compu, desde que el asistente dijo esa ruta. */
function enSuCopiaDeHoy(ruta: string, alta: Alta | null): string | null {
  const [, anio = '', rol = '', dentro = ''] =
    / \(espejos\)\/(\d{4})\/(\w+)\/(.+)/.exec(ruta) ?? [];
  const copia = alta?.ejercicios?.[anio]?.espejos?.[rol];
  return typeof copia === 'string' ? join(copia, dentro) : null;
}

export function crearTarjetas(piezas: Piezas): Respuestas<typeof tarjetas> {
  const { conocida, registro, puerta, enEsta, abrir, escritas } = piezas;

  /** La carpeta de trabajo y las copias de las ajenas, de todos sus ejercicios. */
  function alcanza(trabajo: string, alta: Alta | null): string[] {
    const espejos = ejerciciosDe(alta).flatMap(anio =>
      textos(Object.values(alta?.ejercicios?.[anio]?.espejos ?? {})),
    );
    return [trabajo, ...espejos];
  }

  return {
    async contestarPregunta(pedido) {
      // Sus renglones son parte de lo que contestó.
      const texto = String(pedido?.texto ?? '').trim();
      if (texto.length > CABE) return { error: MUY_LARGA };
      const args = [
        'contestar',
        `--id=${pedido.id}`,
        `--eleccion=${pedido.eleccion}`,
        ...deQuien(pedido),
        `--vez=${pedido.vez}`,
        ...(texto ? [`--texto=${texto}`] : []),
        ...(pedido.leyo ? [`--leyo=${pedido.leyo}`] : []),
      ];
      const { dicho, error } = await enEsta(pedido, 'preguntas.py', args, {
        noSePudo: 'No se pudo anotar la respuesta; intenta otra vez.',
      });
      return error === undefined ? paraElAsistente(dicho) : { error };
    },

    async decirConUnClic(pedido) {
      const args = ['con_un_clic', `--cual=${pedido.cual}`, ...deQuien(pedido)];
      const { error } = await enEsta(pedido, 'preguntas.py', args, {
        noSePudo: 'No se pudo anotar; intenta otra vez.',
      });
      return error === undefined ? { ok: true } : { error };
    },

    async quitarDeLaFicha(pedido) {
      const razon = enUnRenglon(pedido?.razon, CABE_LA_RAZON);
      const args = [
        'pedir_quitar',
        `--id=${pedido.id}`,
        ...deQuien(pedido),
        `--razon=${razon}`,
        `--vez=${pedido.vez}`,
      ];
      const { dicho, error } = await enEsta(pedido, 'preguntas.py', args, {
        noSePudo: 'No se pudo quitar; intenta otra vez.',
      });
      return error === undefined ? paraElAsistente(dicho) : { error };
    },

    async abrirFuentePregunta(pedido) {
      const trabajo = pedido?.trabajo;
      if (!conocida(trabajo)) return { error: NO_ESTA };
      const fuente = fuenteDe(await leer(trabajo), String(pedido.id));
      if (!fuente) return { error: NO_ESTA };
      if (esWeb(fuente)) return escritas.abrir(fuente, trabajo, pedido.leyo);
      const alta = await registro.leerAlta(trabajo);
      // En Windows el asistente trabaja adentro de Linux, y la dice como se llama ahí.
      const dicha = enSuCopiaDeHoy(fuente, alta) ?? registro.carpetaAlcanzable(fuente);
      for (const carpeta of alcanza(trabajo, alta)) {
        // Una ruta relativa lo es a la carpeta de trabajo, nunca a una copia.
        const verdadera = await adentro(puerta, carpeta, resolve(trabajo, dicha));
        if (verdadera) return abrirDeFuera(puerta, abrir, verdadera, trabajo);
      }
      return { error: NO_ESTA };
    },
  };
}
