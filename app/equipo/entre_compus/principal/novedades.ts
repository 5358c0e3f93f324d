// Lo que se cuenta de las otras compus de una auditoría, desde el último «Entendido» de su persona en ésta.
import { join } from 'node:path';
import type { Parte } from '../../../agenda/mientras/comun/panel.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { conLaMudada } from '../../../cimientos/puente/comun/trabajo.ts';
import { comoIba, mientras } from '../comun/mientras.ts';
import { lista } from '../comun/quien.ts';
import type { Espera } from '../comun/registros.ts';

/** La primera vez se cuenta lo de la última semana. */
const PRIMERA_VEZ_EQUIPO = 7 * 24 * 3_600_000;

interface Visto {
  t: string;
  /** De lo que se juntó aquí, lo último que se había dicho; vacío si nada. */
  juntado?: string;
  /** De cada compu, lo último que había llegado: lo que llegue tarde también es nuevo. */
  publicado: Readonly<Record<string, string>>;
  /** De cada compu, cómo iban sus papeles. */
  iban: Readonly<Record<string, readonly string[]>>;
}
type Vistos = Readonly<Record<string, Visto>>;

function formaDe(leido: unknown): Vistos {
  const deUna = ([trabajo, dicho]: [string, unknown]): [string, Visto][] => {
    const { t = dicho, juntado, publicado, iban } = esRegistro(dicho) ? dicho : {};
    if (Number.isNaN(Date.parse(String(t)))) return [];
    const suyos = Object.entries(esRegistro(publicado) ? publicado : {});
    const horas = suyos.filter((uno): uno is [string, string] => typeof uno[1] === 'string');
    const papeles = Object.entries(esRegistro(iban) ? iban : {});
    const visto = {
      t: String(t),
      publicado: Object.fromEntries(horas),
      iban: Object.fromEntries(papeles.map(([compu, unos]) => [compu, textos(unos)])),
    };
    return [[trabajo, { ...visto, ...(typeof juntado === 'string' && { juntado }) }]];
  };
  return Object.fromEntries(Object.entries(esRegistro(leido) ? leido : {}).flatMap(deUna));
}

interface Piezas {
  datos: string;
  prendido: () => boolean;
  espera: (trabajo: string) => Espera | null | undefined;
  yo: () => string;
  ahora?: () => number;
}

const NADA: readonly Parte[] = [];

export function crearNovedades({ datos, prendido, espera, yo, ahora = Date.now }: Piezas) {
  const vistos = crearCuaderno(join(datos, 'del_equipo_visto.json'), formaDe);
  let ultimas: { con: readonly unknown[]; partes: readonly Parte[] } | null = null;
  /** De cada auditoría en su año, lo último que se contó: lo que se supo después, nadie lo ha leído. */
  const contado = new Map<string, Espera>();

  return {
    /** `ausencia`: desde cuándo no estaba, si se fue. */
    async novedades(trabajo: string, ausencia: number | null): Promise<readonly Parte[]> {
      const suya = prendido() ? espera(trabajo) : null;
      if (!suya) return NADA;
      contado.set(enSuAno(trabajo), suya);
      const visto = (await vistos.leer().catch((): Vistos => ({})))[enSuAno(trabajo)];
      const con = [trabajo, suya, visto, ausencia, yo()];
      if (!ultimas?.con.every((uno, i) => Object.is(uno, con[i]))) {
        const juntado = visto ? Date.parse(visto.t) : ahora() - PRIMERA_VEZ_EQUIPO;
        const desde = {
          juntado,
          papeles: Math.max(juntado, ausencia ?? 0),
          vistos: visto?.publicado ?? {},
          iban: visto?.iban ?? {},
          ...(visto?.juntado !== undefined && { yaLeido: Date.parse(visto.juntado) || 0 }),
        };
        ultimas = { con, partes: mientras(suya, desde, yo()) };
      }
      return ultimas!.partes;
    },
    /** La persona ya lo leyó. Si no se pudo guardar, se le cuenta otra vez. */
    async entendido(trabajo: string): Promise<void> {
      const suya = enSuAno(trabajo);
      const suyo = contado.get(suya);
      // Lo de su equipo todavía no llega.
      if (!suyo) return;
      const publicado = Object.fromEntries(
        lista(suyo.compus).flatMap(una => (una.publicado ? [[una.compu, una.publicado]] : [])),
      );
      const iban = Object.fromEntries(
        lista(suyo.compus).map(una => [una.compu, lista(una.papeles).map(comoIba)]),
      );
      const juntado = lista(suyo.cambiado)
        .map(({ cuando }) => cuando)
        .sort()
        .at(-1);
      const visto = { t: new Date(ahora()).toISOString(), juntado: juntado ?? '', publicado, iban };
      await vistos.cambiar(antes => ({ ...antes, [suya]: visto })).catch(() => {});
    },
    /** La auditoría cambió de carpeta: lo que ya se leyó no se cuenta otra vez en la de hoy. */
    mudarLeido: (deAntes: string, hoy: string) =>
      vistos.cambiar(antes => conLaMudada(antes, deAntes, hoy)),
  };
}
