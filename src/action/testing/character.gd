extends Node2D

var action: String = ""
var light: Array = [1.0, 1.0, 1.0, 1.0]


func show_at(action_name: String, seconds: float) -> void:
	action = action_name
	rotation = sin(seconds * 6.0) * 0.1
	queue_redraw()


func _draw() -> void:
	var tone := Vector4(float(light[0]), float(light[1]), float(light[2]), float(light[3]))
	draw_rect(Rect2(-40, -200, 80, 200), Color(tone.x * 0.4, tone.y * 0.7, tone.z * 0.5, tone.w))
