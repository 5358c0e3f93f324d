// El registro del panel: todo lo que se ve de la auditoría abierta. Cada clave es de un tema, que la
// lee en el proceso principal y la pinta en la página; aquí sólo se juntan. Un tema con claves nuevas
// las declara en su carpeta (`export interface DeMiTema { … }`) y se suma a `extends` de `Claves`.

import type { DeLasFechas } from '../../agenda/fechas/comun/panel.ts';
import type { DeMientras } from '../../agenda/mientras/comun/panel.ts';
import type { DeLasVisitas } from '../../agenda/visitas/comun/panel.ts';
import type { DeLasCopias } from '../../auditorias/copias/comun/panel.ts';
import type { DelEjemplo } from '../../auditorias/ejemplo/comun/panel.ts';
import type { DeLasCarpetas } from '../../auditorias/lista/comun/panel.ts';
import type { Avance, Corrida } from '../../cimientos/panel/comun/avance.ts';
import type { Trabajo } from '../../cimientos/puente/comun/tabla.ts';
import type { DeLoDecidido } from '../../distancia/decisiones/comun/panel.ts';
import type { DeLoPedidoAlEquipo } from '../../dudas/al_equipo/comun/panel.ts';
import type { DelCliente } from '../../dudas/cliente/comun/panel.ts';
import type { DeLasCorrecciones } from '../../dudas/correcciones/comun/panel.ts';
import type { DeLosPendientes } from '../../dudas/pendientes/comun/panel.ts';
import type { DeLasRespuestas } from '../../dudas/respuestas/comun/panel.ts';
import type { DeLasTarjetas } from '../../dudas/tarjetas/comun/panel.ts';
import type { DeLaComparacion } from '../../equipo/comparacion/comun/panel.ts';
import type { DelEquipo } from '../../equipo/entre_compus/comun/panel.ts';
import type { DeLaCapacidad } from '../../fila/capacidad/comun/panel.ts';
import type { DeLaPreparacion } from '../../fila/preparacion/comun/panel.ts';
import type { DeLaRutina } from '../../fila/rutina/comun/panel.ts';
import type { DeLaFila } from '../../fila/turnos/comun/panel.ts';
import type { DeLaFirma } from '../../firma/antes/comun/partes.ts';
import type { DeLasLecciones } from '../../firma/lecciones/comun/panel.ts';
import type { DeLasLigas } from '../../fuentes/ligas/comun/panel.ts';
import type { DeLaCalificacion } from '../../papeles/calificacion/comun/panel.ts';
import type { DeLosPapeles } from '../../papeles/lista/comun/panel.ts';
import type { DeLasMejoras } from '../../papeles/mejoras/comun/panel.ts';

/** Lo que tiene toda auditoría. Una clave sin valor es null. */
export interface LoDeSiempre {
  empresa: string | null;
  ejercicio: string | null;
  avance: Avance | null;
  corridas: Corrida[] | null;
}

export interface Claves
  extends LoDeSiempre,
    DeLasCarpetas,
    DeLasCopias,
    DeLasCorrecciones,
    DeLaCalificacion,
    DeLaComparacion,
    DelEjemplo,
    DelEquipo,
    DeLaFila,
    DeLosPapeles,
    DeLosPendientes,
    DeLaPreparacion,
    DeLaRutina,
    DeLaCapacidad,
    DeLasMejoras,
    DeLasLecciones,
    DeLasLigas,
    DeMientras,
    DeLasVisitas,
    DeLasFechas,
    DelCliente,
    DeLasTarjetas,
    DeLasRespuestas,
    DeLoPedidoAlEquipo,
    DeLoDecidido,
    DeLaFirma {}
export type ClaveDelPanel = keyof Claves;

export interface FallaDelPanel {
  /** La causa y qué hacer, en una frase. */
  frase: string;
  /** No es un archivo: no se llega a su carpeta, y tampoco el asistente. */
  sinCarpeta: boolean;
  /** Sólo se avisa: lo que se ve es lo de hoy. */
  alDia?: true;
}

export interface VisorRecord extends Claves {
  /** Su carpeta de trabajo: de cuál auditoría es este registro. */
  trabajo: Trabajo;
  /** Lo que no se ha podido leer ni una vez: de eso no se sabe nada, que no es lo mismo que no haber. */
  sinLeer: readonly ClaveDelPanel[];
  /** Por qué lo que se ve es sólo lo último que se pudo leer; null si está al día. */
  falla: FallaDelPanel | null;
}

/** Lo que cambió desde el último aviso; la primera vez, todo. */
export type CambiosDelPanel = Pick<VisorRecord, 'trabajo'> & Partial<VisorRecord>;
