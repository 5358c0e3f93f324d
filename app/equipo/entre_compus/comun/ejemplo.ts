// Una compu inventada de la titular del despacho, con su parte de la auditoría: la ven las fotos.
import type { Espera, PapelDeOtra, PendienteDeOtra } from './registros.ts';

export const TITULAR = 'Laura Medina';
export const ENCARGADA = 'Ana Solís';
export const COMPU_TITULAR = 'c0ffee12ab34';

export function ejemplo(ahora = Date.now()): Espera {
  const hace = (minutos: number) => new Date(ahora - minutos * 60_000).toISOString();
  const pendiente = (
    id: string,
    cita: string,
    suyo: Omit<PendienteDeOtra, 'id' | 'clase'>,
  ): PendienteDeOtra => ({
    id,
    clase: 'pendiente',
    para: 'encargado',
    a_quien: 'el encargado',
    huella: `huella-${id}`,
    pregunta: suyo.titulo,
    fundamento: {
      cita,
      verificado: false,
      por_que: 'Hace falta evidencia suficiente y adecuada.',
    },
    ...suyo,
  });
  const papel = (
    id: string,
    [rubro, nombre, estado]: [string, string, string],
    desde: number,
    suyo: Partial<PapelDeOtra> = {},
  ): PapelDeOtra => ({
    id,
    clase: 'papel',
    huella: `huella-${id}`,
    rubro,
    nombre,
    estado,
    desde: hace(desde),
    ...suyo,
  });
  const corregir = [
    {
      n: 1,
      que: 'Reclasificar el anticipo en la cédula',
      celdas: 'Cédula!D14',
      pendientes: ['P7'],
    },
  ];
  const del = (de: string) => `De la carpeta del ${de}`;
  return {
    activo: true,
    ejercicio: '2026',
    pasadas: {},
    cambiado: [],
    gente: [{ compu: COMPU_TITULAR, persona: TITULAR, nombre_compu: 'Mac de Laura' }],
    copias: {
      cliente: { fecha: hace(35), sin_revisar: 5 },
      equipo: { fecha: hace(35), sin_revisar: 0 },
    },
    compus: [
      {
        compu: COMPU_TITULAR,
        persona: TITULAR,
        nombre_compu: 'Mac de Laura',
        publicado: hace(4),
        materialidad: { global: 3_900_000, ejecucion: 2_900_000, trivial: 195_000 },
        pendientes: [
          pendiente('P3', 'NIA 500, párrafo 6', {
            materialidad: 'global',
            monto: 4_250_000,
            condicional: 'si es un préstamo',
            rubro: '500',
            papel: 'Revisión de bancos',
            detiene: ['Revisión de bancos'],
            titulo: '¿El depósito del 30 de diciembre es un cobro o un préstamo?',
            recomendacion:
              'Tratarlo como préstamo mientras no llegue la factura, y pedirle al cliente el contrato.',
          }),
          pendiente('P7', 'NIA 450, párrafo 5', {
            materialidad: 'menor',
            monto: 18_500,
            rubro: '500',
            papel: 'Confirmaciones bancarias',
            corrige: ['Confirmaciones bancarias'],
            titulo: '¿Se reclasifica el anticipo a proveedores?',
            recomendacion: 'Reclasificarlo a anticipos y corregir la cédula.',
          }),
          pendiente('P9', 'NIA 580, párrafo 9', {
            materialidad: 'por_saber',
            tema: 'Cierre',
            titulo: '¿Firmó el cliente la carta de la gerencia?',
          }),
          pendiente('P11', 'NIA 540, párrafo 13', {
            materialidad: 'menor',
            monto: 9_200,
            rubro: '1500',
            papel: 'Antigüedad de saldos',
            titulo: '¿El saldo de más de un año sigue siendo cobrable?',
            recomendacion: 'Estimarlo como incobrable.',
            contestada: {
              quien: ENCARGADA,
              fecha: hace(50),
              eleccion: 'asi',
              texto: 'Así, como lo recomienda el asistente: Estimarlo como incobrable.',
            },
            respondida: {
              rid: 'a'.repeat(24),
              quien: ENCARGADA,
              fecha: hace(55),
              eleccion: 'asi',
              mia: true,
              estado: 'aplicada',
              aplicada: hace(50),
            },
          }),
        ],
        preguntas: [
          {
            id: 'Q4',
            clase: 'pregunta',
            tipo: 'si_no',
            estado: 'abierta',
            huella: 'huella-Q4',
            titulo: 'La junta con el cliente',
            pregunta: '¿En la junta se acordó ampliar la muestra de ventas?',
            recomendacion: 'Sí: la minuta lo menciona.',
            evidencia: 'La minuta de lo que se planeó.',
            fundamento: 'NIA 300, párrafo 9',
          },
          {
            id: 'Q6',
            clase: 'pregunta',
            tipo: 'eleccion',
            estado: 'abierta',
            huella: 'huella-Q6',
            titulo: 'El orden de los papeles',
            pregunta: '¿Empiezo por bancos o por clientes?',
            recomendacion: 'Por bancos: sus fuentes ya llegaron.',
            evidencia: 'La carpeta del cliente.',
          },
        ],
        corregir: [
          { rubro: '500', nombre: 'Confirmaciones bancarias', desde: hace(600), corregir },
        ],
        papeles: [
          papel('KA1B2C3D4E5F', ['500', 'Arqueo de caja', 'listo'], 95, {
            nota: 'Pasó su revisión sin observaciones.',
            corrida: 'c-arqueo',
            legajo: ['Por aprobar/500/Arqueo de caja.xlsx'],
            copia: { lugar: 'Por aprobar/500/Arqueo de caja.xlsx', sha256: 'a'.repeat(64) },
            fuentes: [
              {
                archivo: 'Arqueo firmado.pdf',
                de: del('cliente'),
                lugar: 'página 1',
                legajo: 'Por aprobar/500/Fuentes/Arqueo firmado.pdf',
              },
              {
                archivo: 'Póliza de caja.pdf',
                de: del('cliente'),
                lugar: 'renglón 4',
                legajo: 'Por aprobar/500/Fuentes/Póliza de caja.pdf',
              },
              {
                archivo: 'Auxiliar de caja.xlsx',
                de: del('equipo'),
                lugar: 'Caja!C8',
                legajo: null,
              },
            ],
            abiertos: [],
          }),
          papel('KA1B2C3D4E60', ['1500', 'Antigüedad de saldos', 'listo'], 300, {
            nota: 'Pasó su revisión; quedó un pendiente para el encargado.',
            corrida: 'c-antiguedad',
            abiertos: ['P11'],
            legajo: ['Por aprobar/1500/Antigüedad de saldos.xlsx'],
            copia: { lugar: 'Por aprobar/1500/Antigüedad de saldos.xlsx', sha256: 'b'.repeat(64) },
            fuentes: [
              {
                archivo: 'Auxiliar de clientes.xlsx',
                de: del('cliente'),
                lugar: 'Saldos!F120',
                legajo: 'Por aprobar/1500/Fuentes/Auxiliar de clientes.xlsx',
              },
            ],
            corregido: {
              fecha: hace(310),
              total: 2,
              celdas: [
                { celda: 'Cédula!E18', antes: 118_400, ahora: 127_600, clase: 'cifra' },
                { celda: 'Cédula!B22', antes: 'Sin estimar', ahora: 'Por estimar', clase: 'texto' },
              ],
            },
          }),
          papel('KA1B2C3D4E61', ['500', 'Confirmaciones bancarias', 'por_corregir'], 600, {
            nota: 'Su revisión encontró algo que se corrige.',
            corregir,
          }),
          papel('KA1B2C3D4E62', ['500', 'Revisión de bancos', 'espera'], 1500, {
            nota: 'Falta el estado de cuenta de diciembre.',
            cierra: 'Estado de cuenta de diciembre de 2026',
          }),
          papel('KA1B2C3D4E63', ['1500', 'Confirmaciones de clientes', 'espera'], 1400, {
            nota: 'Falta la cartera al cierre.',
            respondida: {
              rid: 'b'.repeat(24),
              quien: ENCARGADA,
              fecha: hace(20),
              eleccion: 'llego',
              mia: true,
              estado: 'por_aplicar',
            },
          }),
          papel(
            'KA1B2C3D4E64',
            ['1500', 'Estimación de cuentas incobrables', 'por_instruir'],
            2800,
            { nota: 'Varemo todavía no tiene su instructivo.' },
          ),
          papel('KA1B2C3D4E65', ['500', 'Fondos fijos de caja', 'revisado'], 70, {
            aprobo: TITULAR,
            legajo: ['500 EFECTIVO/Fondos fijos de caja.xlsx'],
          }),
        ],
        por_hacer: [],
        copias: {
          cliente: { fecha: hace(180), sin_revisar: 0 },
          equipo: { fecha: hace(180), sin_revisar: 2 },
        },
        fila: {
          corren: [{ rubro: '1500', papel: 'Antigüedad de saldos', desde: hace(6) }],
          esperan: [
            { rubro: '500', papel: 'Confirmaciones bancarias', por: 'tope', desde: hace(5) },
          ],
          programados: [],
          de_otras: 1,
        },
        decidido: [
          {
            clase: 'pendiente',
            id: 'P2',
            tema: 'Materialidad',
            fecha: hace(3000),
            titulo: '¿Qué base se usa para la materialidad?',
            quien: TITULAR,
            respuesta: 'Los ingresos del año, al 1 %.',
          },
          {
            clase: 'pregunta',
            id: 'Q2',
            tema: null,
            fecha: hace(2900),
            titulo: 'El periodo de las visitas',
            quien: TITULAR,
            respuesta: 'Preliminar en noviembre y final en febrero.',
          },
        ],
      },
    ],
  };
}
