root () //  %% File: shapes.cpp (C++) CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            45 CRLF  CRLF Shapes CRLF A drawing is a list of shapes that know their size and how to tell of it.
	#include () // <iostream>
	#include () // <memory>
	#include () // <vector>
	Shape () + //  %% What every shape can answer.
		~Shape () - $
			_ ()
		Area () - | ^ $ // double
		Name () - | ^ $ // const char*
	Circle () + //   public Shape
		radius (out) // double
		Circle () $ // explicit  radius(radius)
			radius (in) & // double
			_ ()
		Area () - ^ $ // double
			return () // 3.14159265 * radius * radius
		Name () - ^ $ // const char*
			return () // "circle"
	Box () + //   public Shape
		width (out) // double
		height (out) // double
		Box () $ // width(width), height(height)
			width (in) & // double
			height (in) & // double
			_ ()
		Area () - ^ $ // double
			return () // width * height
		Name () - ^ $ // const char*
			return () // "box"
	Drawing () +
		shapes (out) // std::vector<std::unique_ptr<Shape>>
		Add () ! $ // void
			shape (in) & // std::unique_ptr<Shape>
			shapes.push_back () // std::move(shape)
		Print () ! ^ $ // void %% One line each, and the sum.
			sum (out) // double  0
			for () // const auto& shape : shapes
				std::cout (out) //   shape->Name() << ": " << shape->Area() << "\n"
				sum (inout) // += shape->Area()
			std::cout (out) //   "all: " << sum << "\n"
	main () // int
		drawing (out) // Drawing
		drawing.Add () // std::make_unique<Circle>(1)
		drawing.Add () // std::make_unique<Box>(2, 3)
		drawing.Print ()
		return () // 0
