// Lo que la persona le dice con sus palabras y él sabe anotar: quién auditó el año anterior, para cuándo se prometió el
// informe y qué día empieza cada visita.
import { hoyIso, MESES } from '../../app/cimientos/texto/comun/fecha.ts';
import { anotar, type Paso } from './paso.ts';

/** Lo que decide una persona no se anota hasta que ella dice que sí. */
export const EN_SU_TARJETA: Paso = {
  dice: 'Te lo dejé en una tarjeta, para que digas si queda así.',
};

interface DeQue {
  /** La tarjeta de la que se platica, y en qué va. */
  sobre: string;
  /** Las que ya se decidieron. */
  visitas: Record<string, object> | undefined;
}

/** «el 15 de marzo», con su año o el que viene; o «15/03/2027». */
export function elDiaQueDice(dicho: string, hoy = hoyIso()): string | null {
  const corta = /\b(\d{1,2})[/-](\d{1,2})[/-](\d{4})\b/.exec(dicho);
  const larga = /\b(\d{1,2}) de (\p{L}+)(?: del? (\d{4}))?/iu.exec(dicho);
  const [, dia, mes, ano] = corta ?? larga ?? [];
  const numero = corta
    ? Number(mes)
    : (MESES as readonly string[]).indexOf(`${mes}`.toLowerCase()) + 1;
  if (!dia || numero < 1) return null;
  const en = (cual: string | number) =>
    [cual, numero, dia].map(parte => `${parte}`.padStart(2, '0')).join('-');
  if (ano) return en(ano);
  const este = en(hoy.slice(0, 4));
  return este >= hoy ? este : en(Number(hoy.slice(0, 4)) + 1);
}

/** Quién auditó un año, como lo anota su programa; null si no lo dice. */
export function quienAudito(dicho: string): { audito: string; nombre?: string } | null {
  if (/\b(?:nadie|nunca)\b|no se auditó/i.test(dicho)) return { audito: 'nadie' };
  if (/\b(?:nosotros|auditamos|nuestro despacho|este despacho)\b/i.test(dicho))
    return { audito: 'despacho' };
  if (/\botro despacho\b/i.test(dicho)) return { audito: 'otro' };
  const nombre = /\baudit(?:ó|aba) (?!20\d\d)(.+?)\.?$/im.exec(dicho)?.[1];
  return nombre ? { audito: 'otro', nombre } : null;
}

/** El papel de una primera auditoría. */
export const SALDOS_INICIALES = 'Saldos iniciales';

/** En una primera auditoría, además entra su papel. */
export function anotarQuienAudito(dicho: string): readonly Paso[] {
  const suyo = quienAudito(dicho);
  if (!suyo)
    return [
      { dice: 'No supe quién auditó: dime “nosotros”, “otro despacho” o “nadie lo auditó”.' },
    ];
  const opciones = { ...suyo, fuente: 'Lo dijo en el chat' };
  const papeles = [{ rubro: '100', nombre: SALDOS_INICIALES }];
  return [
    anotar('saldos_iniciales', 'anterior', { opciones }),
    ...(suyo.audito === 'despacho'
      ? [EN_SU_TARJETA]
      : [
          anotar('avance', 'alcance', { entrada: { papeles } }),
          {
            dice: 'Te dejé quién auditó en una tarjeta, para que digas si queda así. “Saldos iniciales” ya está en el alcance, en Generales: pídelo ahí.',
          },
        ]),
  ];
}

const DEL_INFORME = /^la tarjeta “(?:El informe|Para cuándo se prometió el informe)”/;

/** Null si no es nada de esto. */
export function loQueDice(dicho: string, { sobre, visitas }: DeQue): readonly Paso[] | null {
  const fecha = elDiaQueDice(dicho);
  const visita = /\bvisita (preliminar|final)\b/i.exec(`${dicho} ${sobre}`)?.[1]?.toLowerCase();
  const suya = visita && visitas?.[visita];
  if (fecha && suya) {
    const entrada = { ...visitas, [visita]: { ...suya, fecha } };
    return [anotar('visitas', 'decidir', { entrada }), EN_SU_TARJETA];
  }
  if (fecha && (/\bpromet/i.test(dicho) || DEL_INFORME.test(sobre)))
    return [
      anotar('calendario', 'anotar', { opciones: { cual: 'informe', fecha } }),
      EN_SU_TARJETA,
    ];
  const deQuienAudito =
    /\baudit(?:ó|amos|aba)(?!\p{L})/iu.test(dicho) || /no deja fechar/.test(sobre);
  return deQuienAudito && quienAudito(dicho) ? anotarQuienAudito(dicho) : null;
}
