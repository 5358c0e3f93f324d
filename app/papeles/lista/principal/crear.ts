// Lo que la aplicación hace sola por los papeles que esperan y por el programa de trabajo, y lo que la
// página pide abrir de ellos.
import { seTrabaja } from '../../../cimientos/nucleo/comun/altas.ts';
import { registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Avance, Corrida, LoQueParece } from '../../../cimientos/panel/comun/avance.ts';
import { alDiaDeLasCopias } from '../../../cimientos/panel/principal/copias.ts';
import {
  cambioDe,
  deMemoria,
  desde,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { cadaRato } from '../../../cimientos/panel/principal/lecturas.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { EstadoDelPrograma } from '../comun/panel.ts';
import { libroDelPrograma } from './abrir.ts';

/** Mientras alguien tenga el libro abierto en Excel. */
const OTRO_INTENTO = 8_000;

/** Los que esperan algo que se puede reconocer por su nombre. */
const esperan = (avance: Avance | null) =>
  (avance?.papeles ?? []).filter(
    ({ estado, cierra, llego }) => estado === 'espera' && cierra && !llego,
  );

type Hallados = Record<string, LoQueParece>;
const llave = ({ rubro, nombre }: { rubro: string; nombre: string }) => `${rubro}|${nombre}`;

type Piezas = Pick<Base, 'anotar' | 'programa'> & {
  avance: Fuente<Avance | null>;
  corridas: Fuente<readonly Corrida[]>;
  alta: Fuente<Alta | null>;
  /** Lo que esperan los papeles de las otras compus de la auditoría; vacío si nada. */
  esperanEnOtras: (trabajo: string) => string;
  alAcabar: () => void;
};

export function clavesDeLosPapeles(piezas: Piezas) {
  const { anotar, avance, programa, alAcabar } = piezas;
  const enOtras = deMemoria(piezas.esperanEnOtras);
  const quienesEsperan = desde([avance, enOtras], (dicho, deOtras) => {
    const suyos = esperan(dicho).map(p => [p.rubro, p.nombre, p.cierra, p.no_es]);
    return (suyos.length > 0 ? JSON.stringify(suyos) : '') + deOtras;
  });
  const revision = cadaRato(programa);
  const parecen = respuestaDe<{ aqui: Hallados; enOtras: Hallados }>({
    // Con su copia ya en esta compu, lo que parece que llegó se puede abrir.
    cuando: [quienesEsperan, revision.cuando, alDiaDeLasCopias(piezas.alta, ['cliente', 'equipo'])],
    async correr(trabajo, vuelta) {
      if (!(await quienesEsperan(vuelta))) return null;
      const { papeles } = await preguntar(
        revision.programa,
        ['esperas.py', 'revisar', '--json'],
        trabajo,
      );
      const suyos = registros(papeles);
      const porPapel = (unos: typeof suyos): Hallados =>
        Object.fromEntries(
          unos.map(({ rubro, nombre, ...parece }) => [
            llave({ rubro: String(rubro), nombre: String(nombre) }),
            parece as unknown as LoQueParece,
          ]),
        );
      return {
        aqui: porPapel(suyos.filter(({ deOtra }) => !deOtra)),
        enOtras: porPapel(suyos.filter(({ deOtra }) => deOtra)),
      };
    },
    alAcabar,
    anotar,
  });

  /** Cada papel que espera, con lo que parece que ya le llegó. */
  const conLoQueParece = desde([avance, parecen], (dicho, hallados): Avance | null => {
    if (!dicho || !hallados) return dicho;
    const papeles = dicho.papeles.map(papel => {
      if (papel.estado !== 'espera') return papel;
      const { parece: _, ...resto } = papel;
      const parece = papel.cierra ? hallados.aqui[llave(papel)] : undefined;
      return parece ? { ...resto, parece } : resto;
    });
    return { ...dicho, papeles };
  });

  /** Mientras se trabaja lo dice su estado, y las corridas cambian a cada rato. */
  const entregados = desde([avance, piezas.corridas], (dicho, todas) =>
    seTrabaja(dicho)
      ? null
      : new Set(
          todas
            .filter(({ entrega }) => Array.isArray(entrega) && entrega.length > 0)
            .map(({ rubro = '', papel = '' }) => llave({ rubro, nombre: papel })),
        ),
  );
  const conLoEntregado = desde([conLoQueParece, entregados], (dicho, suyos): Avance | null =>
    dicho && suyos
      ? {
          ...dicho,
          papeles: dicho.papeles.map(papel =>
            suyos.has(llave(papel)) ? { ...papel, se_entrego: true } : papel,
          ),
        }
      : dicho,
  );

  let abierto = false;
  const delPrograma = cambioDe('programa.json');
  /** Alguien pudo borrar el libro, o regresarlo a su lugar. */
  const enSuCarpeta: Fuente<unknown> = ({ puerta, trabajo }) => puerta.listar(trabajo);
  const libro = desde([delPrograma, enSuCarpeta], (hay, _, { puerta, trabajo, ejercicio }) =>
    hay ? libroDelPrograma(puerta, trabajo, ejercicio) : null,
  );
  /** Lo que alguien escriba en sus columnas se pone otra vez como va. */
  const delLibro: typeof delPrograma = async vuelta => {
    const ruta = await libro(vuelta);
    return (ruta && (await vuelta.puerta.datos(ruta))?.cambio) || 0;
  };
  // Al abrirse la visita final, sus papeles ya no la esperan; con el legajo cerrado, lo que falta ya no se hace.
  const renglones = desde([avance], dicho =>
    JSON.stringify([
      seTrabaja(dicho),
      dicho?.visitas,
      dicho?.rubros,
      dicho?.papeles.map(p => [p.rubro, p.nombre, p.estado, p.corrida, p.nota, p.procedimientos]),
    ]),
  );
  const anotado = respuestaDe<EstadoDelPrograma>({
    cuando: [
      delPrograma,
      delLibro,
      renglones,
      cambioDe('reparto.json'),
      // De un papel aprobado dice qué se quedó por contestar.
      cambioDe('pendientes.json'),
      // Los que hacen las demás compus de la auditoría también van en él.
      cambioDe('de_otras'),
      deMemoria(() => (abierto ? Math.floor(Date.now() / OTRO_INTENTO) : 0)),
    ],
    async correr(trabajo, vuelta) {
      if (!(await libro(vuelta))) {
        abierto = false;
        return null;
      }
      const dicho = await preguntar(
        programa,
        ['programa_trabajo.py', 'sincronizar', '--json'],
        trabajo,
      );
      abierto = dicho.estado === 'abierto';
      return dicho as unknown as EstadoDelPrograma;
    },
    alAcabar,
    anotar,
  });

  return {
    legajo: desde([cambioDe('legajo.json')], cambio => cambio > 0),
    avance: conLoEntregado,
    pareceDeOtras: desde([parecen], dicho => dicho?.enOtras ?? null),
    programa: desde([libro, anotado], (ruta, dicho) => (ruta ? dicho : null)),
    programaLibro: desde([delPrograma, libro], (hay, ruta) => (hay ? ruta !== null : null)),
  };
}
