import { join } from 'node:path';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { ARMADO } from '../../../cimientos/nucleo/principal/lugares.ts';
import type { Da, Todos } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { DiagnosticoArmado, Origen } from '../../diagnostico/comun/registros.ts';
import { paraVer } from '../../diagnostico/comun/ver.ts';
import { comentarios as tabla } from '../comun/puente.ts';
import { crearCapturas } from './captura.ts';
import { crearComentar } from './comentar.ts';
import { crearContexto } from './contexto.ts';
import { crearDevueltos } from './devueltos.ts';
import { crearEjemplo } from './ejemplo.ts';
import { botonFijo, crearFuentes } from './fijos.ts';
import { crearReglasDeRevision } from './reglas.ts';
import { crearRevisor } from './revisor.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  todos: Todos;
  diagnostico: {
    armarDiagnostico(origen: Origen): Promise<DiagnosticoArmado>;
    sistemaDeLaCompu(): Promise<string>;
    trabajosDeLaCompu(): Promise<string[]>;
  };
}

export function comentarios(casa: Necesita) {
  const { base, nube, diagnostico, todos } = casa;
  const carpeta = join(base.datos, 'comentarios');
  const fuentes = crearFuentes(join(ARMADO, 'pagina'));

  const capturas = crearCapturas({
    carpeta,
    fuentes,
    escritorio: base.escritorio,
    ventana: () => base.estado.ventana,
    alTomarla: () => avisar(base.estado, tabla.alTomarCaptura),
    enEspera: () =>
      nube.leerPorMandar().flatMap(una => (una.tipo === 'comentario' && una.pedido.captura) || []),
  });

  const contextoDe = crearContexto({
    bitacora: base.bitacora,
    sistemaDeLaCompu: diagnostico.sistemaDeLaCompu,
    trabajos: () => todos.dan('trabajo'),
  });
  const conNombres = { ...base, trabajosDeLaCompu: diagnostico.trabajosDeLaCompu };
  const piezas = {
    contextoDe,
    carpetaCapturas: carpeta,
    armarDiagnostico: diagnostico.armarDiagnostico,
    verDiagnostico: ({ diagnostico: suyo, ...como }: DiagnosticoArmado) => paraVer(suyo, como),
    red: nube,
    archivoDeMandados: () =>
      base.sistema.entorno.VAREMO_COMENTARIOS || join(base.casaVaremo(), 'comentarios.jsonl'),
  };

  const devueltos = crearDevueltos(base.datos);
  nube.devolverComentarios(devueltos.devolver);
  nube.revisarComentariosCon(diagnostico.trabajosDeLaCompu);

  const respuestas: Respuestas<typeof tabla> = {
    ...devueltos.respuestas,
    ...capturas.respuestas,
    ...crearComentar({ ...piezas, revisar: crearRevisor(conNombres), enviar: nube.enviar }),
    botonFijo: async boton => botonFijo(boton, await fuentes()),
  };
  return {
    /** Lo que una revisión de esa auditoría aprendió para todas; a lo más 3 al día. */
    mandarReglasDeRevision: crearReglasDeRevision({ ...conNombres, contextoDe }),
    da: {
      respuestas,
      ejemplo: crearEjemplo(piezas),
      limpiezas: [capturas.quitarViejas],
    } satisfies Da,
  };
}
