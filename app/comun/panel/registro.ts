// El registro del panel: todo lo que se ve de la auditoría abierta. Cada clave es de un tema, que la
// lee en el proceso principal y la pinta en la página; aquí sólo se juntan. Un tema con claves nuevas
// las declara en su carpeta (`export interface DeMiTema { … }`) y se suma a `extends` de `Claves`.

import type { DeLoPedidoAlEquipo } from '../al_equipo/panel.ts';
import type { DeLasCarpetas } from '../auditorias/panel.ts';
import type { DeLaCalificacion } from '../calificacion/panel.ts';
import type { DeLaCapacidad } from '../capacidad/panel.ts';
import type { DelCliente } from '../cliente/panel.ts';
import type { DeLasCopias } from '../copias/panel.ts';
import type { DeLasCorrecciones } from '../correcciones/panel.ts';
import type { DelEjemplo } from '../ejemplo/panel.ts';
import type { DeLasFechas } from '../fechas/panel.ts';
import type { DeLaFila } from '../fila/panel.ts';
import type { DeLasLigas } from '../ligas/panel.ts';
import type { DeLasMejoras } from '../mejoras/panel.ts';
import type { DeMientras } from '../mientras/panel.ts';
import type { DeLosPapeles } from '../papeles/panel.ts';
import type { DeLosPendientes } from '../pendientes/panel.ts';
import type { DeLaPreparacion } from '../preparacion/panel.ts';
import type { DeLasRespuestas } from '../respuestas/panel.ts';
import type { DeLaRutina } from '../rutina/panel.ts';
import type { DeLasTarjetas } from '../tarjetas/registros.ts';
import type { DeLasVisitas } from '../visitas/panel.ts';
import type { Avance, Corrida } from './avance.ts';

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
    DelEjemplo,
    DeLaFila,
    DeLosPapeles,
    DeLosPendientes,
    DeLaPreparacion,
    DeLaRutina,
    DeLaCapacidad,
    DeLasMejoras,
    DeLasLigas,
    DeMientras,
    DeLasVisitas,
    DeLasFechas,
    DelCliente,
    DeLasTarjetas,
    DeLasRespuestas,
    DeLoPedidoAlEquipo {}
export type ClaveDelPanel = keyof Claves;

export interface VisorRecord extends Claves {
  /** Su carpeta de trabajo: de cuál auditoría es este registro. */
  trabajo: string;
  /** Lo que no se ha podido leer ni una vez: de eso no se sabe nada, que no es lo mismo que no haber. */
  sinLeer: readonly ClaveDelPanel[];
}

/** Lo que cambió desde el último aviso; la primera vez, todo. */
export type CambiosDelPanel = Pick<VisorRecord, 'trabajo'> & Partial<VisorRecord>;
