// La aplicación recién abierta, todavía sin auditorías.
import { type Escena, enLasDos } from '../escena.ts';

export const inicio: Escena = {
  nombre: 'inicio',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      await corrida.foto(`inicio${sufijo}`);
      await corrida.aire(`La aplicación recién abierta${sufijo && ', en la ventana chica'}`);
      await corrida.controles(`La aplicación recién abierta${sufijo && ', en la ventana chica'}`);
    }),
};
