// La barra lateral con las auditorías de un despacho, y el panel sin ella.
import { foto as lista } from '../../app/principal/nucleo/ejemplo.ts';
import { type Escena, enLasDos } from '../escena.ts';

const EMPRESAS = [
  ['Distribuidora Ejemplo', '2026'],
  ['Comercial Muestra', '2026'],
  ['Servicios Modelo', '2025'],
  ['Constructora y Arrendadora del Pacífico Ejemplo', '2026'],
] as const;

export const lateral: Escena = {
  nombre: 'lateral',
  async tomar(corrida) {
    const { js, foto, aire } = corrida;
    const repintar = () => js(`varemo.auditorias().then(pintarAuditorias)`);
    lista.otras = EMPRESAS.map(([empresa, ejercicio], i) => ({
      trabajo: `/ejemplo/${i}`,
      empresa,
      identidad: null,
      ejercicio,
      existe: true,
      ejercicios: [ejercicio],
      prueba: false,
      ejemplo: false,
      trabajando: i === 1,
      cerrado: null,
      sinSocio: false,
    }));
    await enLasDos(corrida, async sufijo => {
      await repintar();
      await foto(`lateral${sufijo}`);
      await aire(`La barra lateral${sufijo && ', en la ventana chica'}`);
      await js(`document.getElementById('ver-lateral').click()`);
      await foto(`lateral-escondida${sufijo}`);
      await js(`document.getElementById('ver-lateral').click()`);
    });
    lista.otras = [];
    await repintar();
  },
};
