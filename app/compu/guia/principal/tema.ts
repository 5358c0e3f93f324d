import type { Privacidad } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { Auditorias } from '../../../auditorias/lista/principal/auditorias.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Cuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Fila } from '../../../fila/turnos/principal/crear.ts';
import type { PrimerosPasos } from '../../entrada/comun/registro.ts';
import type { Parte } from '../comun/estado.ts';
import { guia as tabla } from '../comun/puente.ts';
import { crearGuia } from './crear.ts';
import { ejemplo, hacerEnFoto } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  auditorias: Pick<Auditorias, 'listaAuditorias' | 'abrirAuditoria'>;
  celular: { hayMio(): boolean | null; revisar(): Promise<unknown> };
  claude: { leerPrivacidad(): Promise<Privacidad>; describirCuenta(): Promise<string | null> };
  entrada: { primerosPasos: Cuaderno<PrimerosPasos> };
  fila: Pick<Fila, 'leerEstadoClaude'>;
  leyes: { librosQueFaltan(): Promise<{ nia: boolean; nif: boolean }> };
  sesiones: Pick<SesionesDeLaApp, 'ponerAlDia'>;
}

export function guia(casa: Necesita) {
  const { base, nube, auditorias, claude, entrada, fila, sesiones } = casa;
  const { respuestas, pasoHecho, decirLoTuyo } = crearGuia({
    ...base,
    nube,
    primerosPasos: entrada.primerosPasos,
    auditorias: auditorias.listaAuditorias,
    abrirAuditoria: auditorias.abrirAuditoria,
    estadoClaude: () => fila.leerEstadoClaude(),
    privacidad: claude.leerPrivacidad,
    describirCuenta: claude.describirCuenta,
    celularMio: () => casa.celular.hayMio(),
    revisarCelular: () => void casa.celular.revisar().catch(() => {}),
    librosQueFaltan: () => casa.leyes.librosQueFaltan(),
    ponerAlDia: sesiones.ponerAlDia,
  });
  // Al abrir, la nube puede tardar más de lo que los pasos la esperan; y su papel cambia con la aplicación abierta.
  if (!base.foto) nube.alLeerCuenta(decirLoTuyo);
  const enFoto = async (parte: Parte, id: string) => {
    const queda = hacerEnFoto(parte, id);
    if (queda) avisar(base.estado, tabla.alTuyo, queda);
  };
  return {
    pasoHecho: base.foto ? enFoto : pasoHecho,
    decirLoTuyo,
    da: { respuestas, ejemplo } satisfies Da,
  };
}
