// Una agenda inventada, para las fotos: con fechas en cada grupo, sea el día que sea.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { iso } from '../../../cimientos/texto/comun/fecha.ts';
import { avanceDe } from './fuentes.ts';
import type { AgendaAudit, AgendaDate, AuditoriaLegible } from './registros.ts';

const GIROS = [
  'Comercializadora',
  'Constructora',
  'Transportes',
  'Distribuidora',
  'Alimentos',
  'Servicios',
  'Laboratorios',
  'Empaques',
  'Inmobiliaria',
  'Textiles',
];
const NOMBRES = [
  'del Norte',
  'Arrecife',
  'La Ceiba',
  'San Isidro',
  'Tres Ríos',
  'Quetzal',
  'del Bajío',
  'Obsidiana',
  'El Mezquite',
  'Las Ánimas',
];
const QUIENES = ['Beatriz Olmos', 'Darío Peña', 'Irene Salas', 'Tomás Ugalde'];
const PAPELES = 40;

export interface EjemploDeAgenda {
  n?: number;
  hoy?: Date;
}

export function ejemplo({ n = 30, hoy = new Date() }: EjemploDeAgenda = {}): AgendaAudit[] {
  const ejercicio = String(hoy.getFullYear());
  const en = (dias: number) => {
    const dia = new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() + dias, 12);
    return iso(dia);
  };
  const una = (i: number, fechas: AgendaDate[]): AuditoriaLegible => {
    const empresa = `${GIROS[i % 10]} ${NOMBRES[(i + Math.floor(i / 10) * 3) % 10]}, S.A. de C.V.`;
    const local = i % 5 === 0;
    const clave = local ? `local:ejemplo-${i}:${ejercicio}` : `ejemplo-${i}:${ejercicio}`;
    const espera: Pastilla[] = [
      ...(i % 3 === 0 ? [{ tono: 'azul', texto: `${1 + (i % 6)} para revisar` } as const] : []),
      ...(i % 4 === 1 ? [{ tono: 'warn', texto: '1 por autorizar' } as const] : []),
    ];
    return {
      clave,
      empresa,
      ejercicio,
      titulo: `${empresa}, ${ejercicio}`,
      fechas,
      espera,
      local,
      cerrado: false,
      avance: avanceDe({ papeles: PAPELES, terminados: (i * 7) % 41 }),
      abrir: local
        ? { trabajo: `ejemplo-${i}` as Trabajo }
        : { empresa: `ejemplo-${i}`, ejercicio, compu: 'ejemplo' },
      vieja: i === 2 ? 'De su copia de hace 3 días' : null,
      ...(!local && { lleva: QUIENES[i % QUIENES.length]! }),
    };
  };

  const todas = Array.from({ length: n }, (_, i) => {
    // Una ya venció y otra es para mañana; las demás se reparten.
    const informe = i === 1 ? -4 : i === 3 ? 1 : 2 + i * 5;
    return una(i, [
      { c: 'visita_final', f: en(i * 3 - 2) },
      ...(i % 7 === 4 ? [{ c: 'carta', f: en(-9 - i) }] : []),
      { c: 'informe', f: en(informe) },
      ...(i % 3 === 2 ? [{ c: 'dictamen', f: en(20 + i * 4) }] : []),
      { c: 'legajo', f: en(informe + 60), e: 'estimado' },
    ]);
  });
  if (n <= 5) return todas;
  const sinDecidir = una(91, [
    { c: 'visitas', f: null },
    { c: 'informe', f: null },
  ]);
  const deAntes = una(93, [{ c: 'informe', f: en(12) }]);
  return [...todas, sinDecidir, { ...deAntes, deAntes: true, compuDeAntes: true }];
}
