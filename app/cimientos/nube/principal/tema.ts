import type { Base } from '../../nucleo/principal/base.ts';
import { avisar } from '../../nucleo/principal/estado.ts';
import { MINUTO, SEGUNDO } from '../../nucleo/principal/reloj.ts';
import type { Da } from '../../nucleo/principal/tema.ts';
import { nube as tabla } from '../comun/puente.ts';
import { crearActualizacion } from './actualizacion.ts';
import { nubeDeFoto } from './ejemplo.ts';
import { crearNube } from './nube.ts';

interface Necesita {
  base: Base;
  /** Las que se toman desde la copia de una auditoría. */
  decisiones: { porMandar(): number };
  independencia: { cambioLaIndependencia(): void };
  sellos: { legajos(trabajo: string): Promise<{ cerrados: Readonly<Record<string, string>> }> };
}

export function nube(casa: Necesita) {
  const { base } = casa;
  /** Entró o salió un socio, o a la persona ya le toca otra cosa: la auditoría también dice quién la firma y quién la lleva. */
  function cambioQuienPuede(): void {
    avisar(base.estado, tabla.alAcceso);
    casa.independencia.cambioLaIndependencia();
  }
  const deVerdad = crearNube({
    ...base,
    actualizacion: crearActualizacion(base.datos),
    legajosCerrados: async trabajo => (await casa.sellos.legajos(trabajo)).cerrados,
    decisionesPorMandar: () => casa.decisiones.porMandar(),
    decir: aviso => avisar(base.estado, tabla.alRed, aviso),
    // De ellos depende a qué auditorías les falta quién las firme.
    alCambiarSocios: cambioQuienPuede,
  });
  // Lo puede saber antes que la página quien haya leído la cuenta por otra cosa.
  if (!base.foto) deVerdad.alCambiarAcceso(cambioQuienPuede);
  const suya = base.foto ? nubeDeFoto(deVerdad, base.sistema.entorno) : deVerdad;
  /** En Windows, si Linux tardó más de lo que se le espera, la cuenta que no se pudo leer se lee en cuanto contesta. */
  async function revisarAlAbrir(): Promise<void> {
    await suya.revisarRed();
    if (await base.linux.enCurso()) await suya.revisarRed();
  }
  return {
    ...suya,
    da: {
      respuestas: suya.respuestas,
      ritmo: {
        alAbrir: [
          // Después, la red se revisa sola: cada 2 minutos, o cada 15 segundos sin internet o sin la nube.
          [3 * SEGUNDO, revisarAlAbrir],
          [25 * SEGUNDO, suya.mandarPendientes],
        ],
        cada: [[MINUTO, () => suya.ponerReglasEnLaAuditoria()]],
        alDespertar: [[5 * SEGUNDO, suya.revisarRed]],
      },
      sigueAuditorias: { enVista: suya.ponerReglasEnLaAuditoria },
    } satisfies Da,
  };
}
