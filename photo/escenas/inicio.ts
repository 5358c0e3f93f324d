// La aplicación recién abierta, todavía sin auditorías.
import { type Escena, enLasDos, pantalla } from '../escena.ts';

export const inicio: Escena = {
  nombre: 'inicio',
  tomar: corrida =>
    enLasDos(corrida, sufijo =>
      pantalla(
        corrida,
        'inicio',
        'Cuando des de alta una auditoría, aquí platicamos de ella.',
        sufijo,
      ),
    ),
};
