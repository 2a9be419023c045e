#name UI
