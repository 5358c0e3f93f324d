// Lo que ese mismo despacho lleva de su calidad: algo decidido, algo a medias y algo por hacer.
import type { FirmQuality, FirmQualityChange } from '../../app/calidad/despacho/comun/registros.ts';
import { DIA, diaDe, fechaDe } from './pedido.ts';

interface Piezas {
  pedir(quien: string, ruta: string, cuerpo: object, hace: number): Record<string, unknown>;
  elDe(nombre: string): string;
  huella(empresa: string): string;
  ejercicio: string;
  hoy: number;
}

export function llevarLaCalidad({ pedir, elDe, huella, ejercicio, hoy }: Piezas): void {
  const anotar = (quien: string, cambio: FirmQualityChange, hace: number) =>
    pedir(quien, 'POST /v1/despacho/calidad', cambio, hace) as unknown as FirmQuality;
  const titular = (cambio: FirmQualityChange, hace: number) => anotar('Rosa Peña', cambio, hace);

  const { matriz } = titular({ tipo: 'sortear' }, 40);
  const riesgos = matriz.componentes.slice(0, 4).flatMap(uno => uno.riesgos);
  for (const [n, { id: riesgo, varemo }] of riesgos.entries())
    titular(
      {
        tipo: 'matriz_valorar',
        riesgo,
        valor: n % 3 === 0 ? 'alto' : 'medio',
        respuesta:
          varemo.length > 0 ? null : 'Lo revisan dos socios juntos, y queda en una minuta.',
      },
      38,
    );
  const { inspecciones } = titular({ tipo: 'ciclo', anios: 3 }, 38);
  const deJulian = inspecciones.find(({ socio }) => socio === 'Julián Ortega')!;
  const inspector = elDe('Héctor Ibarra');
  titular({ tipo: 'inspeccion_asignar', id: deJulian.id, inspector }, 35);

  const { deficiencias } = titular(
    {
      tipo: 'deficiencia',
      origen: 'inspeccion_externa',
      texto: 'En dos auditorías se aprobó la planeación cuando ya había pruebas hechas.',
    },
    30,
  );
  const { id } = deficiencias[0]!;
  titular(
    {
      tipo: 'deficiencia_causa',
      id,
      grave: true,
      generalizada: false,
      causa: 'La planeación esperaba a la junta de cada mes, y las pruebas no.',
      por_que_aqui: 'Son las dos que empezaron en diciembre, cuando no hubo junta.',
    },
    29,
  );
  titular(
    {
      tipo: 'deficiencia_accion',
      id,
      responsable: elDe('Julián Ortega'),
      texto: 'Cada planeación se aprueba la semana en que se termina.',
      para: diaDe(hoy + 60 * DIA),
    },
    29,
  );
  anotar(
    'Julián Ortega',
    {
      tipo: 'consulta',
      a_quien: 'la comisión de normas del colegio',
      tema: 'Si un arrendamiento con opción de compra se reconoce como una compra a plazos.',
      conclusion: 'Sí, cuando es casi seguro que la opción se va a usar.',
      implementacion: 'Se revisaron los contratos parecidos de esa empresa.',
    },
    21,
  );
  anotar(
    'Ana Solís',
    {
      tipo: 'amenaza',
      clase: 'amenaza',
      categoria: 'familiaridad',
      texto: 'La contadora de la empresa trabajó cinco años conmigo.',
      empresa: huella('Clínica Santa Lucía, S.C.'),
    },
    12,
  );
  const anio = String(new Date(hoy - 5 * DIA).getUTCFullYear());
  if (anio === ejercicio)
    for (const quien of ['Julián Ortega', 'Daniela Ruiz'])
      anotar(quien, { tipo: 'independencia', anio }, 5);
  const contesto = (hace: number, instructivo: string, resultado: string) => ({
    fecha: fechaDe(hoy - hace * DIA),
    instructivo,
    tipo: 'probo',
    resultado,
  });
  const respuestas = [
    contesto(3, '500 EFECTIVO - ARQUEO DE CAJA', 'acerto'),
    contesto(2, '510 CLIENTES - CONFIRMACIONES', 'fallo'),
  ];
  anotar('Luis Mora', { tipo: 'tutor', respuestas }, 1);
}
