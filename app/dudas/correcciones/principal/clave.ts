// Lo que chocó con un aviso del asistente, como lo enseña el panel: la lista la arma el plugin, y aquí se
// sabe si la persona de esta compu decide.
import { esEncargado, puedeDecidir } from '../../../cimientos/nube/comun/decide.ts';
import { type QuienFirma, quienLaFirmaba } from '../../../cimientos/nube/comun/derechos.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { socioQueFirma } from '../../../cimientos/nube/principal/quien.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import {
  cambioDe,
  deMemoria,
  desde,
  type Fuente,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { type DelPanel, loQueContesta } from '../../../cimientos/panel/principal/lecturas.ts';
import { conLetra, sinParentesis } from '../../../cimientos/texto/comun/citas.ts';
import type {
  CorrectionsView,
  PartnerListItem,
  SinEntrar,
  WarningTypeStats,
} from '../comun/panel.ts';

export interface DelDespacho {
  /** Lo que se sabe ahora, sin esperar a la nube. */
  yoEnElDespacho(): WhoAmI | null;
  socioQueFirma(alta: Alta | null, ejercicio: string): QuienFirma | null;
  /** Cambia cuando alguien más es socio, o deja de serlo. */
  sociosDeHoy(): unknown;
}

type Piezas = DelPanel & {
  despacho: DelDespacho;
  alta: Fuente<Alta | null>;
  ejercicio: Fuente<string | null>;
};

/** Una auditoría que empieza no tiene ninguna: quién aprobó lo que él mismo corrigió también lo revisa el socio. */
const hayAlguna = desde(
  ['correcciones.json', 'aprobaciones.jsonl'].map(cambioDe),
  (...cambios: unknown[]) => cambios.some(cambio => typeof cambio === 'number' && cambio > 0),
);

const lista = <T>(valor: unknown) => (Array.isArray(valor) ? (valor as T[]) : []);

const AVISO = 'El aviso';
const SU_RENGLON = new RegExp(String.raw`^- \*\*${AVISO}:\*\* .*$`, 'gm');
/** Las normas, como se leen en toda la aplicación. Lo que dijo una persona queda como lo dijo. */
const conSusCitas = (dicho: string): string => sinParentesis(conLetra(dicho));

/** De lo que contesta `correcciones.py socio`. */
export function loQueChoco(
  dicho: Readonly<Record<string, unknown>> | null,
): Pick<
  CorrectionsView,
  'socio' | 'socioMarkdown' | 'esperaSocio' | 'sinEntrar' | 'avisos' | 'total'
> {
  const socio = lista<PartnerListItem>(dicho?.socio).map(una => ({
    ...una,
    renglones: una.renglones.map(
      ([letrero, texto]) => [letrero, letrero === AVISO ? conSusCitas(texto) : texto] as const,
    ),
  }));
  return {
    socio,
    socioMarkdown: String(dicho?.socioMarkdown ?? '').replace(SU_RENGLON, conSusCitas),
    esperaSocio: socio.filter(({ espera }) => espera),
    sinEntrar: lista<SinEntrar>(dicho?.sin_entrar),
    avisos: lista<WarningTypeStats>(dicho?.avisos),
    total: Number(dicho?.total) || 0,
  };
}

export function claveDeLasCorrecciones(piezas: Piezas): Fuente<CorrectionsView | null> {
  const { alta, despacho } = piezas;
  const dichas = loQueContesta(piezas, ['correcciones.py', 'socio', '--json'], {
    cuando: [piezas.ejercicio],
    soloSi: hayAlguna,
  });
  // Se compara lo que dice: la nube contesta otro objeto cada vez.
  const yo = deMemoria(() => JSON.stringify(despacho.yoEnElDespacho()));
  // Quien la firma deja de contar el día que ya no es socio, aunque el alta siga igual.
  const firman = desde(
    [alta, piezas.ejercicio, deMemoria(() => despacho.sociosDeHoy())],
    (suya, anio) => ({
      firma: despacho.socioQueFirma(suya, anio ?? ''),
      dice: socioQueFirma(suya, anio ?? ''),
    }),
  );
  return desde([dichas, alta, firman, yo], (dicho, suya, { firma, dice }, quien) => {
    const soy = JSON.parse(quien) as WhoAmI | null;
    const { encargado } = (suya?.despacho ?? {}) as { encargado?: unknown };
    return {
      ...loQueChoco(dicho),
      yo: soy,
      firma,
      decide: puedeDecidir(soy, firma, quienLaFirmaba(dice)),
      esEncargado: esEncargado(soy, textos(encargado)),
    };
  });
}
