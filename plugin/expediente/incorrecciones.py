"""Lo que concluye el socio que firma de las incorrecciones que la empresa no corrige, cuando pasan la materialidad.

    {"version": 1, "ejercicios": {"2026": {"socio": {"conclusion": "No son materiales porque…", "nombre": "Julián Ortega",
                                                     "persona_id": "p1", "fecha": …, "vio": "9f…"}}}}
"""

from expediente.del_socio import DelSocio

INCORRECCIONES = DelSocio("incorrecciones.json", "socio", "concluir_incorrecciones")
