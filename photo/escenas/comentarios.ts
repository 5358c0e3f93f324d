// «Comentarios»: su menú, lo que se escribe con su captura, lo que saldría, lo que no puede salir y «¿No funcionó?».
import { foto as delComentario } from '../../app/soporte/comentarios/principal/ejemplo.ts';
import { pantalla } from '../escena.ts';
import { enLasDos, recorrido } from '../marco.ts';

export const comentarios = recorrido({ nombre: 'comentarios' }, async marco => {
  const { js, clicEn, hasta, pon, dice, lee } = marco;
  const abrir = async () => {
    await clicEn('#comentarios-boton');
    await clicEn('#comentarios-menu [data-tipo="error"]');
    await hasta(`!document.getElementById('comentario').hidden`);
  };
  const escribir = (texto: string) =>
    js(t => {
      const caja = document.querySelector<HTMLTextAreaElement>('#comentario-texto')!;
      caja.value = t;
      caja.dispatchEvent(new Event('input'));
    }, texto);

  await enLasDos(marco, async sufijo => {
    await clicEn('#comentarios-boton');
    await pantalla(marco, 'comentarios-menu', 'Enviar una sugerencia', sufijo);
    await clicEn('#comentarios-boton');

    await abrir();
    await clicEn('#comentario-con-captura');
    await escribir('El botón “Abrir” de Empresa Prueba no hace nada.');
    await clicEn('#comentario-enviar');
    await hasta(`!!document.querySelector('.comentario-quitar')`);
    await pantalla(marco, 'comentarios-quitar', 'quita esto y vuelve a mandarlo', sufijo);

    await escribir('El botón “Abrir” no hace nada.');
    await clicEn('#comentario-con-diagnostico');
    await clicEn('#comentario-enviar');
    await pantalla(marco, 'comentarios-previa', 'Esto es lo que se va a mandar', sufijo);
    await js(() => document.querySelector('#previa-contexto-bloque')!.scrollIntoView());
    await pantalla(marco, 'comentarios-agrega', 'Lo que agrega la app sola', sufijo);
    await clicEn('#comentario-enviar');
    await pantalla(marco, 'comentarios-recibido', 'Recibido, C-012', sufijo);
    await js('cerrarComentario()');
  });

  pon(delComentario, { sinRevisor: true });
  await abrir();
  await escribir('No abre.');
  await clicEn('#comentario-enviar');
  await pantalla(marco, 'comentarios-sin-revisor', 'Mandar diagnóstico');
  await clicEn('#comentario-mandar-diagnostico');
  await hasta(`!document.getElementById('diagnostico-mandar').disabled`);
  const encima = await lee('#diagnostico .hoja-nombre');
  await clicEn('#diagnostico-cerrar');
  dice(
    encima?.texto === 'Reportar un error Mandar diagnóstico' &&
      (await js(`document.querySelector('#comentario-texto').value`)) === 'No abre.' &&
      (await js(`document.getElementById('comentario').checkVisibility()`)),
    `el diagnóstico se abre encima del reporte (${encima?.texto}), y al cerrarlo ahí sigue lo escrito`,
  );
  await escribir('');
  await js('cerrarComentario()');
  pon(delComentario, { sinRevisor: false });

  // Un botón al que se le quita lo que hace.
  await js(() => {
    window.noFuncionoEnFoto = true;
    const boton = document.querySelector('#glosario-boton')!;
    boton.replaceWith(boton.cloneNode(true));
  });
  for (const _ of [1, 2, 3]) await clicEn('#glosario-boton');
  await pantalla(marco, 'no-funciono', '¿No funcionó?');
  await clicEn('#globo .boton-acento');
  await hasta(`document.querySelector('#globo-titulo').textContent === 'Reporte mandado'`);
  const { contexto } = delComentario.mandado!;
  dice(
    Object.keys(contexto).sort().join() === 'pantalla,sistema,version',
    `«¿No funcionó?» sólo lleva dónde y las versiones (${JSON.stringify(contexto)})`,
  );
});
