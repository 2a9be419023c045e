{"name": "UI"}
