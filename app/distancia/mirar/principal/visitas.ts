// Cómo estaba cada copia la última vez que la persona la vio: si vuelve horas después, el panel le dice qué cambió hasta
// que diga «Entendido». Se queda en esta compu.
import { join } from 'node:path';
import type { MientrasNoEstabas } from '../../../agenda/mientras/comun/panel.ts';
import { AUSENCIA } from '../../../agenda/mientras/comun/partes.ts';
import { seTrabaja } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { CualCopia } from '../../decisiones/comun/registros.ts';
import { type FotoDeLaCopia, fotoDeLaCopia, mientrasDelSocio } from '../comun/mientras.ts';
import type { RegistroDeCopia } from '../comun/registros.ts';

const CUANTAS = 60;

type Fotos = Readonly<Record<string, FotoDeLaCopia>>;

export const claveDeCopia = ({ empresa, ejercicio, compu }: CualCopia): string =>
  JSON.stringify([empresa, ejercicio, compu]);

const deTextos = (dicho: unknown): Record<string, string> =>
  Object.fromEntries(
    Object.entries(esRegistro(dicho) ? dicho : {}).filter(
      (una): una is [string, string] => typeof una[1] === 'string',
    ),
  );

const formaDe = (leido: unknown): Fotos =>
  Object.fromEntries(
    Object.entries(esRegistro(leido) ? leido : {}).flatMap(([clave, foto]) =>
      esRegistro(foto) && !Number.isNaN(Date.parse(String(foto.t)))
        ? [
            [
              clave,
              {
                t: String(foto.t),
                papeles: deTextos(foto.papeles),
                pendientes: textos(foto.pendientes),
                esperaSocio: textos(foto.esperaSocio),
                ...(foto.formas !== undefined && { formas: deTextos(foto.formas) }),
              },
            ],
          ]
        : [],
    ),
  );

interface Piezas {
  datos: string;
  ahora?: () => number;
}

function loQueCambio(antes: FotoDeLaCopia, copia: RegistroDeCopia, ahora: number) {
  // Con el legajo cerrado ya no hay nada que revisar ni autorizar.
  const abierta = seTrabaja(copia.avance);
  return mientrasDelSocio(
    antes,
    copia,
    {
      decide: abierta && copia.soloVer.decide,
      autoriza: abierta && copia.correcciones?.decide.puede === true,
      yo: copia.correcciones?.yo?.nombre ?? null,
    },
    ahora,
  );
}

/** Las copias que se veían juntas con ésa también se visitaron: la próxima vez se abre la más nueva, y puede ser otra. */
function deLasDemas(
  { ejercicio, equipo, soloVer }: RegistroDeCopia,
  foto: FotoDeLaCopia,
  antes: Fotos,
): Fotos {
  const demas = (equipo?.espera?.compus ?? []).filter(({ compu }) => compu !== soloVer.compu);
  return Object.fromEntries(
    demas.map(({ compu }) => {
      const clave = claveDeCopia({ empresa: soloVer.empresa, ejercicio: String(ejercicio), compu });
      // Lo que allá espera al socio sólo se lee en su copia.
      const esperaSocio = antes[clave]?.esperaSocio ?? [];
      return [clave, { ...foto, esperaSocio }];
    }),
  );
}

export function crearVisitas({ datos, ahora = Date.now }: Piezas) {
  const fotos = crearCuaderno(join(datos, 'copias_vistas.json'), formaDe);
  /** La copia que se compara con cómo estaba en su última visita. */
  let comparando: { clave: string; antes: FotoDeLaCopia } | null = null;

  const anotar = (clave: string, copia: RegistroDeCopia): Promise<unknown> =>
    fotos
      .cambiar(antes => {
        const foto = fotoDeLaCopia(copia, ahora());
        return Object.fromEntries(
          Object.entries({ ...antes, ...deLasDemas(copia, foto, antes), [clave]: foto })
            .sort(([, una], [, otra]) => otra.t.localeCompare(una.t))
            .slice(0, CUANTAS),
        );
      })
      // Si no se pudo guardar, se guarda en un minuto.
      .catch(() => {});

  return {
    /** La persona la está viendo ahora. `alDia`: se acaba de bajar; si no, puede ser todavía la de su última visita. */
    async revisar(clave: string, copia: RegistroDeCopia, alDia: boolean): Promise<void> {
      const antes =
        comparando?.clave === clave
          ? comparando.antes
          : (await fotos.leer().catch((): Fotos => ({})))[clave];
      const hace = antes ? ahora() - Date.parse(antes.t) : 0;
      // Si ya se sabe que no hay nada que contarle, desde hoy se compara con cómo está ahora.
      if (antes && hace >= AUSENCIA && (!alDia || loQueCambio(antes, copia, ahora())))
        comparando = { clave, antes };
      else {
        comparando = null;
        await anotar(clave, copia);
      }
    },
    mientras: (clave: string, copia: RegistroDeCopia): MientrasNoEstabas | null =>
      comparando?.clave === clave ? loQueCambio(comparando.antes, copia, ahora()) : null,
    async entendido(clave: string, copia: RegistroDeCopia): Promise<void> {
      comparando = null;
      await anotar(clave, copia);
    },
    dejar(): void {
      comparando = null;
    },
  };
}

export type Visitas = ReturnType<typeof crearVisitas>;
