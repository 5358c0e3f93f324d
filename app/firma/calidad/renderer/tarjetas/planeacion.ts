// «La planeación»: si el despacho lo pide, la aprueba el socio que firma antes de las pruebas.
import { visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { botonDecide } from '../../../piezas/renderer/renglon.ts';
import { loQueEscribio, paraDecidir } from '../../../piezas/renderer/socio.ts';
import { LARGO } from '../../comun/puente.ts';
import { lineasDePlaneacion, pastillaDePlaneacion } from '../../comun/tarjetas/planeacion.ts';
import { cajaCalidad } from '../caja.ts';
import { mandarCalidad } from '../mandar.ts';
import { type Tarjeta, tarjetaCalidad } from '../tarjeta.ts';

const APROBAR = 'Aprobar la planeación';

const aprobar = (fila: HTMLElement, botones: HTMLElement) =>
  cajaCalidad(fila, botones, {
    donde: 'planeacion',
    pregunta: '¿Apruebas la planeación?',
    texto:
      'Queda con tu nombre lo que apruebas: la materialidad, los riesgos y el programa de trabajo como están hoy. Si después cambian, se te vuelve a pedir.',
    campo: 'Qué revisaste, en una línea',
    boton: APROBAR,
    falta: 'Escribe en una línea qué revisaste.',
    largo: LARGO.razon,
    escrito: loQueEscribio('aprobar_planeacion'),
    vio: ({ planeacion }) => planeacion,
    alMandar: (razon, en) => mandarCalidad('aprobar_planeacion', { razon }, en),
  });

export const tarjetaPlaneacion: Tarjeta = {
  clave: 'planeacion',
  // Fechado el informe ya no se aprueba: sólo queda quién lo hizo.
  hay: ({ planeacion: { politica, aprobada }, fechado }) => politica && (!fechado || !!aprobada),
  fila(calidad, { socio }) {
    const { planeacion, fechado } = calidad;
    const partes = {
      titulo: 'La planeación',
      pastilla: pastillaDePlaneacion(planeacion, fechado),
      lineas: lineasDePlaneacion(calidad, socio, visor?.correcciones?.yo?.sinCopia),
      donde: 'planeacion' as const,
      contexto: 'La aprobación de la planeación por el socio que firma',
    };
    return tarjetaCalidad(partes, (botones, fila) => {
      if (socio && !planeacion.vigente && !fechado && planeacion.falta.length === 0) {
        const boton = botonDecide('boton-acento', APROBAR, () => aprobar(fila, botones));
        botones.append(...paraDecidir([boton], 'aprobar_planeacion'));
      }
    });
  },
};
