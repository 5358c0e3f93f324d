// Los honorarios de un despacho inventado, para las fotos: nada le llega a la nube.
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import { foto as deLaNube } from '../../../cimientos/nube/principal/ejemplo.ts';
import { cifrarNombre, descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { honorarios } from '../comun/puente.ts';
import type { AuditoriaCobrada, FirmFees } from '../comun/registros.ts';
import { type ConHuella, deEstaCompu, vistaHonorarios } from '../comun/vista.ts';

/**
 * The names are encrypted and deciphered with this same key; if the two uses drifted apart,
 * Servicios Modelo could not be read.
 */
const LLAVE = 'una llave inventada';
export const cifrado = (nombre: string): string | null => cifrarNombre(LLAVE, nombre);
const CARTA = 'Carta de encargo';
const TIEMPOS = 'El registro de tiempos';
export const anotado = (valor: number, fuente: string) => ({ valor, fuente });

/**
 * `mas` is spread last, so its values replace the common ones: Servicios Modelo keeps 18 hours and
 * Distribuidora changes them to 42.5.
 */
const una = (
  empresa: string,
  ejercicio: string,
  mas: Partial<AuditoriaCobrada>,
): AuditoriaCobrada => ({
  empresa,
  ejercicio,
  horas_revision: 18,
  horas_agente: 21.4,
  compus: 1,
  ...mas,
});

/**
 * Builds a new object on each call. The figures of Distribuidora agree with each other and must be
 * changed together: 42.5 + 164 = 206.5 hours; at 450 they cost 92,925, and with 353.08 more,
 * 93,278.08. From 230,000 that leaves 136,721.92, and 230,000 over 206.5 gives 1,113.8 per hour.
 * The photo walk compares several of them, rounded, with the text on screen.
 */
export const ejemploHonorarios = (): FirmFees => ({
  despacho: {
    promedio_por_hora: 1180.5,
    auditorias_con_todo: 2,
    costo_hora: anotado(450, 'La nómina entre las horas del año'),
    claude_mes: anotado(4000, 'Su factura'),
  },
  auditorias: [
    una('distribuidora', '2026', {
      horas_revision: 42.5,
      horas_agente: 26.7,
      compus: 2,
      semanas: 0.3825,
      otras_horas: anotado(164, TIEMPOS),
      honorarios: anotado(230_000, CARTA),
      por_hora: 1113.8,
      diferencia: -0.06,
      margen: 136_721.92,
      costo: {
        gente: 92_925,
        claude: 353.08,
        total: 93_278.08,
        con_claude: true,
        falta_otras: false,
      },
      presupuesto_horas: anotado(180, 'El presupuesto del encargo'),
      desvio_horas: 0.15,
      tamano: 2,
      complejidad: 'media',
      cobro: { estado: 'pagado' },
      cotizador: {
        anio: 2027,
        parecidas: 2,
        mismo_tamano: true,
        horas: 175.8,
        por_hora: 1180.5,
        monto: 207_531.9,
        costo: { total: 79_463.08 },
      },
    }),
    una('comercial', '2026', {
      horas_revision: 25.1,
      otras_horas: anotado(120, TIEMPOS),
      honorarios: anotado(185_000, CARTA),
      por_hora: 1274.98,
      diferencia: 0.08,
    }),
    una('servicios', '2026', {
      nombre: cifrado('Servicios Modelo'),
      honorarios: anotado(145_000, CARTA),
    }),
    una('comercial', '2025', {
      honorarios: anotado(170_000, CARTA),
      cobro: { estado: 'pendiente' },
      avisos: ['sin_pagar'],
    }),
  ],
});

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  /** La auditoría del año pasado también es de esta compu. */
  conLaDeAntes: false,
  /** Lo que contesta la nube, en lugar del despacho de siempre. */
  datos: null as FirmFees | null,
};

/**
 * A function and not a constant, so it reads `conLaDeAntes` each time and a scene can change it
 * midway. `servicios` is absent on purpose for the view: its audit plays the one carried by
 * another computer, whose name comes encrypted.
 */
const deAqui = (): ConHuella[] => [
  {
    huella: 'distribuidora',
    empresa: 'Distribuidora Ejemplo',
    trabajo: comoTrabajo('x1'),
    ejercicios: ['2026'],
    cerrados: [],
  },
  {
    huella: 'comercial',
    empresa: 'Comercial Muestra',
    trabajo: comoTrabajo('x2'),
    ejercicios: foto.conLaDeAntes ? ['2025', '2026'] : ['2026'],
    cerrados: [],
  },
];

/** `rol` es el de quien usa la aplicación en las fotos. */
export const crearEjemplo = (rol: () => Papel | null): Respuestas<typeof honorarios> => ({
  honorarios() {
    const datos = foto.datos ?? ejemploHonorarios();
    const aqui = deAqui();
    // Two ways to be left out: the sample account is one of these two kinds, or the role in use is
    // `encargado`. In either case the view receives only `noPuede`, with no figure to hide
    // afterwards.
    const noPuede = ['persona', 'auxiliar'].includes(deLaNube.cuenta) || rol() === 'encargado';
    return deEstaCompu(
      vistaHonorarios(noPuede ? { noPuede } : { datos: { ...datos } }, {
        nombres: new Map(aqui.map(({ huella, empresa }) => [huella, empresa])),
        // Needed for the audits whose fingerprint is not in `nombres`, such as `servicios`.
        descifrar: nombre => descifrarNombre(LLAVE, nombre),
      }),
      aqui,
    );
  },
  // Answers that it went well and keeps nothing, so the next `honorarios()` shows the same sample
  // as before.
  anotarHonorarios: () => ({ ok: true }),
  anotarCostoDespacho: () => ({ ok: true }),
});
