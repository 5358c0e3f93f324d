// Las preguntas que no necesitan datos: casi todas quitan, cancelan o anotan que algo se mandó.
import type { ActionQuestion } from './registros.ts';

export const QUITA = {
  fila: {
    pregunta: '¿Quitarlo de la fila?',
    boton: 'Quitar de la fila',
    texto: 'Pierde su lugar en la fila y regresa a “Por hacer”. Lo puedes volver a pedir.',
  },
  filaDelHecho: {
    pregunta: '¿Quitarlo de la fila?',
    boton: 'Quitar de la fila',
    texto:
      'El papel que ya se entregó sigue como estaba, sin lo que se le iba a cambiar. Lo puedes volver a pedir.',
  },
  pedido: {
    pregunta: '¿Quitarlo de la fila?',
    boton: 'Quitar de la fila',
    texto: 'Ya no se le pide al asistente cuando termine. Lo puedes volver a pedir.',
  },
  detener: {
    pregunta: '¿Detenerlo?',
    boton: 'Detenerlo',
    texto: 'Lo que lleva se pierde y regresa a “Por hacer”. Lo puedes volver a pedir.',
    peligro: true,
  },
  detenerDelHecho: {
    pregunta: '¿Detenerlo?',
    boton: 'Detenerlo',
    texto:
      'El papel que ya se entregó sigue como estaba, sin lo que se le estaba cambiando. Lo puedes volver a pedir.',
    peligro: true,
  },
  norma: {
    pregunta: '¿Quitar esta norma?',
    boton: 'Quitarla',
    texto: 'Varemo ya no comprueba con ella las citas de sus papeles. La puedes volver a subir.',
  },
  retirar: {
    pregunta: '¿Retirar esta decisión?',
    boton: 'Retirarla',
    texto: 'No se aplica en la compu que la lleva. La puedes volver a decidir desde su copia.',
  },
  retirarCorreccion: {
    pregunta: '¿Retirar lo que se pidió?',
    boton: 'Retirarlo',
    texto: 'No se aplica: queda lo que dice el aviso. Se anota quién lo retiró.',
  },
  invitarMiCompu: {
    pregunta: '¿Invitar otra compu tuya?',
    boton: 'Invitarla',
    texto:
      'Se hace una invitación a tu nombre: con ella entras en tu otra compu como titular. No se la mandes a nadie.',
  },
  invitacion: {
    pregunta: '¿Cancelar su invitación?',
    boton: 'Cancelarla',
    no: 'Dejarla',
    texto: 'Su invitación dejará de servir. Se le puede invitar otra vez.',
  },
  invitacionVencida: {
    pregunta: '¿Quitar su invitación?',
    boton: 'Quitarla',
    texto: 'Ya venció, y deja de contar entre lo que espera. Se le puede invitar otra vez.',
  },
  compu: {
    pregunta: '¿Quitarle el acceso a esa compu?',
    boton: 'Sí, quitárselo ya',
    texto:
      'Desde ese momento la nube no le contesta nada. La persona sigue en sus otras compus; si no tiene otra, se le invita en la nueva.',
  },
  compuDelTitular: {
    pregunta: '¿Quitarle el acceso a esa compu del titular?',
    boton: 'Sí, quitárselo ya',
    texto:
      'Desde ese momento la nube no le contesta nada. Queda con tu nombre y se le avisa. Si es la única que usa, para volver a entrar necesita a soporte.',
  },
  equipo: {
    pregunta: '¿Quitar este equipo?',
    boton: 'Quitarlo',
    texto:
      'Su gente deja de ver sus auditorías, salvo las que firma, lleva o repartió. Lo puedes volver a armar.',
  },
  ficha: {
    pregunta: '¿Quitarlo de la ficha?',
    boton: 'Quitar',
    texto: 'El asistente lo revisa antes contra su prueba: si la prueba lo sostiene, te lo dice.',
  },
  deshacer: {
    pregunta: '¿Deshacer el cambio?',
    boton: 'Deshacer',
    texto: 'Regresa lo de antes. El asistente lo revisa antes contra su prueba.',
  },
  mejora: {
    pregunta: '¿Deshacer la mejora?',
    boton: 'Deshacer',
    texto:
      'La plantilla o el instructivo regresan a como estaban antes de ella. Lo que ya se entregó no cambia; lo que se quita se guarda.',
  },
  empresaPrueba: {
    pregunta: '¿Quitar la empresa de prueba?',
    boton: 'Quitarla',
    texto:
      'Es una empresa inventada, para ver que Varemo funciona en esta compu. Sale de tu lista; su carpeta no se borra y no toca ninguna de tus auditorías.',
  },
  lista: {
    pregunta: '¿Quitarla de la lista?',
    boton: 'Quitarla de la lista',
    texto:
      'Sólo la quita de la lista de esta compu: su carpeta, si existe, no se borra. La vuelves a agregar en “Nueva auditoría”, con “Búscala en tu compu”.',
  },
  laMia: {
    pregunta: '¿Quitar la tuya de la lista?',
    boton: 'Quitar la mía',
    texto:
      'Sus papeles sólo están aquí: la otra no los tiene. Se quedan en su carpeta, como están. Si la necesitas otra vez, agrégala en “Nueva auditoría”.',
  },
  carpeta: {
    pregunta: '¿Quitar esta carpeta?',
    boton: 'Quitarla',
    texto: 'Sólo la quita de esta alta: la carpeta no se borra. Puedes elegir otra.',
  },
  fecha: {
    pregunta: '¿Borrar la fecha?',
    boton: 'Borrarla',
    texto: 'Se queda sin fecha hasta que escojas otra.',
  },
  aprobarDeTodosModos: {
    pregunta: '¿Aprobarlo tú de todos modos?',
    boton: 'Aprobarlo yo',
    texto:
      'Lo corregiste tú, así que nadie más lo habrá revisado. Tu nota queda como la razón, con tu nombre y la fecha, y sale en la lista del socio antes de firmar. Lo mejor sigue siendo que lo apruebe otra persona.',
  },
  aprobarSinNadieMas: {
    pregunta: '¿Aprobarlo tú de todos modos?',
    boton: 'Aprobarlo yo',
    texto:
      'Lo corregiste tú, así que nadie más lo habrá revisado. Tu nota queda como la razón, con tu nombre y la fecha, y la vuelves a leer antes de firmar.',
  },
  mensajeMandado: {
    pregunta: '¿Ya mandaste el mensaje?',
    boton: 'Sí, ya lo mandé',
    texto:
      'Se anota con la fecha de hoy y con lo que lleva: el de la semana siguiente dirá qué se le pide por segunda vez y lo que llegó desde éste. Varemo no envía nada.',
  },
  correoMandado: {
    pregunta: '¿Ya mandaste el correo?',
    boton: 'Sí, ya lo mandé',
    texto:
      'Se anota con la fecha de hoy y con lo que lleva: el correo de la semana siguiente dirá qué se le pide por segunda vez. Varemo no envía nada.',
  },
  avisoEquipoMandado: {
    pregunta: '¿Ya le avisaste a tu equipo?',
    boton: 'Sí, ya lo mandé',
    texto: 'Este aviso ya no vuelve a salir en esta auditoría. Varemo no envía nada.',
  },
  sigueApagado: {
    pregunta: '¿Seguro que sigue apagado?',
    boton: 'Sí, sigue apagado',
    texto:
      'Se anota que hoy lo revisaste, y Varemo te lo vuelve a preguntar en tres meses. Si no lo has visto, cancela y ábrelo con “Abrir Privacidad”.',
  },
  pedirEquipoMandado: {
    pregunta: '¿Ya mandaste el mensaje?',
    boton: 'Sí, ya lo mandé',
    texto:
      'Se anota con la fecha de hoy, y lo que le pides a tu equipo queda como mandado. Varemo no envía nada.',
  },
  arrancar: {
    pregunta: '¿Arrancarlo ya?',
    boton: 'Arrancar ya',
    texto:
      'Arranca una vez aunque falte memoria: la compu puede ir lenta mientras corre. Los demás siguen esperando.',
  },
  programado: {
    pregunta: '¿Quitar lo programado?',
    boton: 'Quitarlo',
    texto: 'Ya no se le pide al asistente a esa hora. Se lo puedes pedir cuando quieras.',
  },
  programadoYa: {
    pregunta: '¿Hacerlo ya?',
    boton: 'Hacerlo ya',
    texto:
      'Se le pide al asistente ahora, sin esperar la hora. Si lo dejó para después de renovarse tu límite, gasta de lo que te queda.',
  },
  programadoTrasYa: {
    pregunta: '¿Hacerlo ya?',
    boton: 'Hacerlo ya',
    texto:
      'El papel del que dependía no terminó. Se le pide al asistente ahora, de todos modos, y él revisa si todavía hace falta.',
  },
  programadoTras: {
    pregunta: '¿Quitar lo programado?',
    boton: 'Quitarlo',
    texto:
      'Ya no se le pide al asistente cuando termine su papel. Se lo puedes pedir cuando quieras.',
  },
  mensaje: {
    pregunta: '¿Quitar tu mensaje?',
    boton: 'Quitar',
    texto: 'No le llega al asistente. Lo escrito regresa a la caja, por si quieres cambiarlo.',
  },
  anotarHonorarios: {
    pregunta: '¿Anotar lo de esta auditoría?',
    boton: 'Anotarlo',
    texto:
      'Queda en lo que costó contra lo que se cobró, con de dónde sale, y lo ven el socio y el titular. Se cambia anotando otra vez.',
  },
  anotarCosto: {
    pregunta: '¿Anotar lo que le cuesta a tu despacho?',
    boton: 'Anotarlo',
    texto:
      'Vale para todas las auditorías del despacho: con eso cada una dice lo que costó de verdad. Se cambia anotando otra vez.',
  },
  honorariosPagados: {
    pregunta: '¿Ya se pagaron sus honorarios?',
    boton: 'Ya se pagó',
    texto:
      'Queda anotado que ya se pagaron y este aviso se quita. Si cambia, se corrige en “Anotar lo que se cobró”.',
  },
  curso: {
    pregunta: '¿Quitar este curso?',
    boton: 'Quitarlo',
    texto: 'Sale de la capacitación de esta persona. Lo puedes volver a anotar.',
  },
  respuestaDescartar: {
    pregunta: '¿Descartarla?',
    boton: 'Descartarla',
    texto:
      'No se aplica nada de lo que marcó el asistente: la lista y los pendientes se quedan como están. Queda anotado que la descartaste, y puedes pegar otra.',
  },
} satisfies Record<string, ActionQuestion>;
