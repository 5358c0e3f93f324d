"""Los papeles de trabajo: cómo se hacen, se califican, se revisan, se aprueban y se mejoran."""
